#include "dxwrapper/BufferPipeline.h"

#include <gtest/gtest.h>

#include "tests/dxwrapper/PlayedChorus.h"

namespace Ardel::Audio::DX {
namespace {

using Chorus = CPlayedChorus;
using Host::SampleFormat;

// The effect's linear gain at 0 dB, which isn't exactly 1.
constexpr double UnityGain = 1.0000227689743042;

std::vector<float> MakeConstant(int frames, double value = 0.5) {
    return MakeFrames(frames, [value](int) { return value; });
}

TEST(BufferPipeline, FloatsAreProcessedInTheHostsBuffers) {
    Chorus chorus(48000);
    chorus.automation.params->SetParam(Chorus::Wet, 0);
    chorus.Start();
    chorus.Push(MakeConstant(512));
    for (const float sample : chorus.GetOutput())
        ASSERT_NEAR(sample, 0.5 * UnityGain, 1e-6);
    EXPECT_EQ(chorus.player->GetSink().GetReceived().at(0).sampleAddress,
              chorus.player->GetSource().GetLastSample());
}

TEST(BufferPipeline, IntegersAreConvertedToFloatsAndBack) {
    const std::vector<int16_t> words = {1, -1, 1000, 10000, 32767, -32768};
    const std::vector<int16_t> expectedWords = {1, -1, 1000, 10000, 32767, -32767};
    Chorus chorus16(48000, SampleFormat::Pcm16);
    chorus16.automation.params->SetParam(Chorus::Wet, 0);
    chorus16.Start();
    const auto* const data = reinterpret_cast<const BYTE*>(words.data());
    chorus16.PushBytes({data, words.size() * 2});
    const auto received = chorus16.player->GetSink().GetData();
    std::vector<int16_t> result(received.size() / 2);
    std::memcpy(result.data(), received.data(), received.size());
    EXPECT_EQ(result, expectedWords);

    Chorus chorus8(48000, SampleFormat::Pcm8);
    chorus8.automation.params->SetParam(0, 1);
    chorus8.Start();
    chorus8.PushBytes(std::vector<BYTE>{128, 255, 0, 128});
    EXPECT_EQ(chorus8.player->GetSink().GetData(), (std::vector<BYTE>{128, 255, 1, 128}));
}

// The input and the output may have different formats. If the output's buffers are smaller, more are sent.
TEST(BufferPipeline, FormatsMayDiffer) {
    struct {
        SampleFormat input;
        SampleFormat output;
        double tolerance;
    } const cases[] = {{SampleFormat::Pcm16, SampleFormat::Float32, 1e-4},
                       {SampleFormat::Pcm8, SampleFormat::Float32, 1e-2},
                       {SampleFormat::Float32, SampleFormat::Pcm16, 1e-4},
                       {SampleFormat::Float32, SampleFormat::Pcm8, 2e-2}};
    for (const auto& test : cases) {
        Chorus chorus(48000, test.input);
        chorus.automation.params->SetParam(Chorus::Wet, 0);
        chorus.filter->outputType = Host::MakeMediaType(Host::MakeWaveFormat(test.output, 2, 48000));
        chorus.filter->outputFrames = 100;
        chorus.Start();
        const auto input = MakeFrames(250, [](int i) { return i / 300.0 - 0.4; });
        chorus.Push(input, 0);

        const auto buffers = chorus.player->GetSink().GetReceived();
        ASSERT_EQ(buffers.size(), 3u);
        EXPECT_TRUE(buffers[0].discontinuity && !buffers[1].discontinuity);
        EXPECT_EQ(buffers[1].start, 20833);
        const auto data = chorus.player->GetSink().GetData();
        std::vector<float> output(500);
        ASSERT_EQ(data.size(), 250u * chorus.filter->GetOutputFormat().nBlockAlign);
        Host::FromBytes(data.data(), output.size(), test.output, output.data());
        for (size_t i = 0; i < output.size(); ++i)
            ASSERT_NEAR(output[i], input[i], test.tolerance) << i;

        // Silence, too, must have the format of the output: 8-bit silence, for example, is 128 instead of 0.
        chorus.Push(MakeConstant(10, 0));
        const auto silence = chorus.player->GetSink().GetReceived().back().data;
        Host::FromBytes(silence.data(), 20, test.output, output.data());
        for (size_t i = 0; i < 20; ++i)
            ASSERT_EQ(output[i], 0);
    }
}

TEST(BufferPipeline, EditsAreInterpolatedOverTheNextBuffer) {
    Chorus chorus(44100);
    const auto& params = chorus.automation.params;
    params->SetParam(Chorus::Depth, 0);
    params->SetParam(Chorus::Dry, 0);
    params->SetParam(Chorus::Wet, 1);
    chorus.Start();
    for (int buffer = 0; buffer < 8; ++buffer) {
        if (buffer == 5) params->SetParam(Chorus::Delay, 0.5f);
        chorus.Push(MakeFrames(441, [=](int i) { return (buffer * 441 + i) / 65536.0; }));
    }
    const auto output = chorus.GetOutput();
    const auto delay = [&](int frame) {
        return frame - output[static_cast<size_t>(frame) * 2] * 65536 / UnityGain;
    };
    EXPECT_NEAR(delay(2204), 882, 0.02);
    EXPECT_NEAR(delay(2305), 832, 0.02);
    EXPECT_NEAR(delay(2646), 661.5, 0.02);
    EXPECT_NEAR(delay(3500), 661.5, 0.02);
}

TEST(BufferPipeline, JumpsTakeEffectAtTheirFirstFrame) {
    Chorus chorus(44100);
    chorus.automation.params->SetParam(Chorus::Wet, 0);
    chorus.Start();
    chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_JUMP, 58050, 1000000, 0, 0);
    chorus.Push(MakeConstant(512), 0);
    const auto output = chorus.GetOutput();
    for (size_t i = 0; i < output.size(); ++i)
        ASSERT_NEAR(output[i], i / 2 < 256 ? 0.5 * UnityGain : 0, 1e-6) << i;
}

// Hosts either round a bar line to a whole frame, or start between two frames.
TEST(BufferPipeline, PlaybackMayStartWhereAParameterJumps) {
    constexpr int rateHz = 44100;
    Chorus chorus(rateHz);
    chorus.automation.params->SetParam(Chorus::Wet, 0);
    chorus.Start();
    for (int bar = 1; bar <= 32; ++bar) {
        const double seconds = bar * 4 * 60 / 130.0; // at 130 BPM
        const double atFrame = std::round(seconds * rateHz) / rateHz;
        for (const double units : {seconds * 1e7, atFrame * 1e7}) {
            for (const double rounded : {std::floor(units), std::ceil(units)}) {
                const auto start = static_cast<REFERENCE_TIME>(rounded);
                chorus.automation.params->FlushEnvelope(Chorus::Dry, 0, INT64_MAX);
                chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_JUMP, 0, start - 1, 1, 1);
                chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_JUMP, start, start + 10000000, 0, 0);
                chorus.Push(MakeConstant(10), start);
                const auto output = chorus.GetOutput();
                EXPECT_EQ(*std::max_element(output.end() - 20, output.end()), 0) << start;
            }
        }
    }
}

TEST(BufferPipeline, PlaybackMayStartAtTheEndOfTheRangeOfTimes) {
    Chorus chorus(48000);
    chorus.Start();
    chorus.Push(MakeConstant(512), INT64_MAX - 1);
    EXPECT_EQ(chorus.GetOutput().size(), 1024u);
}

// The result must not depend on the size of the buffers.
TEST(BufferPipeline, CurvesFollowTheirFormula) {
    struct {
        MP_CURVE_TYPE curve;
        double atQuarter;
    } const cases[] = {{MP_CURVE_LINEAR, 0.125},
                       {MP_CURVE_SQUARE, 0.03125},
                       {MP_CURVE_INVSQUARE, 0.21875},
                       {MP_CURVE_SINE, 0.0732233}};
    for (const auto& test : cases) {
        for (const int block : {9600, 441, 64, 1}) {
            Chorus chorus(48000);
            chorus.automation.params->SetParam(Chorus::Wet, 0);
            chorus.Start();
            chorus.automation.AddSegment(Chorus::Dry, test.curve, 0, 1000000, 0, 1);
            for (int done = 0; done < 9600; done += block)
                chorus.Push(MakeConstant(std::min(block, 9600 - done)));
            const auto output = chorus.GetOutput();
            ASSERT_EQ(output.size(), 19200u);
            EXPECT_NEAR(output[0], 0, 1e-4);
            EXPECT_NEAR(output[2400], test.atQuarter, 1e-4);
            for (size_t i = 2; i < output.size(); ++i)
                ASSERT_NEAR(output[i], output[i - 2], 3e-4) << "a jump in frame " << i / 2;
            for (size_t i = 9600; i < output.size(); ++i)
                ASSERT_NEAR(output[i], 0.5000114, 1e-6);
            EXPECT_LT(*std::max_element(output.begin(), output.end()), 0.50002);
        }
    }
}

TEST(BufferPipeline, CurvesMayBeginAndEndBetweenFrames) {
    Chorus chorus(44100);
    chorus.automation.params->SetParam(Chorus::Wet, 0);
    chorus.Start();
    chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_LINEAR, 1234567, 1500003, 0, 1);
    chorus.Push(MakeConstant(9600), 0);
    const auto output = chorus.GetOutput();
    for (size_t frame = 0; frame < 9600; ++frame) {
        const double time = static_cast<double>(frame) / 44100 * 1e7;
        const double value = time < 1234566.5 || time > 1500003 ? 1 : (time - 1234567) / (1500003 - 1234567);
        ASSERT_NEAR(output[frame * 2], value * 0.5 * UnityGain, 1e-4) << frame;
    }
}

TEST(BufferPipeline, AnEditReplacesTheCurveUntilTheNextSegment) {
    Chorus chorus(48000);
    chorus.automation.params->SetParam(Chorus::Wet, 0);
    chorus.Start();
    chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_LINEAR, 0, 100000, 0, 0.5f);
    chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_JUMP, 300000, 400000, 0.25f, 0.25f);
    chorus.Push(MakeConstant(480));
    chorus.Push(MakeConstant(10));
    EXPECT_NEAR(chorus.GetOutput().back(), 0.25, 1e-4);
    chorus.automation.params->SetParam(Chorus::Dry, 1);
    chorus.Push(MakeConstant(470));
    chorus.Push(MakeConstant(479));
    EXPECT_NEAR(chorus.GetOutput().back(), 0.5, 1e-4);
    chorus.Push(MakeConstant(480));
    EXPECT_NEAR(chorus.GetOutput().back(), 0.125, 1e-4);
    EXPECT_NEAR(chorus.filter->GetInputParams().At(Chorus::Dry).GetValue(), 25, 1e-4);
}

// A parameter that jumps within a buffer splits it into two pieces. New samples are cleared before they are
// used, but the second piece must not clear the first one.
TEST(BufferPipeline, APieceKeepsTheOnesBeforeIt) {
    constexpr LONG unwritten = 1; // the value of ISampleExtension
    for (const bool isInPlace : {true, false}) {
        for (const bool hasExtension : {true, false}) {
            Chorus chorus(48000);
            chorus.automation.params->SetParam(Chorus::Wet, 0);
            const CMediaType type =
                Host::MakeMediaType(Host::MakeWaveFormat(SampleFormat::Float32, 2, 48000));
            if (!isInPlace)
                chorus.filter->outputType =
                    Host::MakeMediaType(Host::MakeWaveFormat(SampleFormat::Pcm16, 2, 48000));
            chorus.player.emplace(Host::SourceSetup{.types = {type}, .sampleExtension = hasExtension},
                                  chorus.filter.Get(), Host::SinkSetup{});
            ASSERT_EQ(chorus.player->Connect(), S_OK);
            ASSERT_EQ(chorus.player->Run(), S_OK);
            chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_JUMP, 50000, 1000000, 0, 0);
            const auto samples = MakeConstant(480);
            const std::span<const BYTE> data(reinterpret_cast<const BYTE*>(samples.data()),
                                             samples.size() * 4);
            ASSERT_EQ(chorus.player->GetSource().Push({.data = data, .extension = unwritten}), S_OK);

            const auto received = chorus.player->GetSink().GetReceived().at(0);
            std::vector<float> output(960);
            ASSERT_EQ(received.data.size(), 480u * chorus.filter->GetOutputFormat().nBlockAlign);
            Host::FromBytes(received.data.data(), output.size(),
                            isInPlace ? SampleFormat::Float32 : SampleFormat::Pcm16, output.data());
            for (size_t i = 0; i < output.size(); ++i)
                ASSERT_NEAR(output[i], i / 2 < 240 ? 0.5 : 0, 1e-4) << i;
            EXPECT_TRUE(!isInPlace || !hasExtension || received.extension == unwritten);
        }
    }
}

TEST(BufferPipeline, OnlyADiscontinuitySetsThePosition) {
    Chorus chorus(48000);
    chorus.automation.params->SetParam(Chorus::Wet, 0);
    chorus.Start();
    chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_JUMP, 0, 100000, 0, 0);
    chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_JUMP, 100001, 900000, 1, 1);
    const auto samples = MakeConstant(100);
    const std::span<const BYTE> data(reinterpret_cast<const BYTE*>(samples.data()), samples.size() * 4);
    chorus.PushBytes(data, 0);
    chorus.PushBytes(data, 500000, false);
    EXPECT_EQ(chorus.GetOutput().back(), 0);
    chorus.PushBytes(data, 500000, true);
    EXPECT_NEAR(chorus.GetOutput().back(), 0.5, 1e-4);
    EXPECT_EQ(chorus.filter->pipeline.GetPosition(), 2500);
    EXPECT_EQ(chorus.filter->pipeline.transportFrames, 300);
}

TEST(BufferPipeline, TheTailIsDeliveredInAdditionalSamples) {
    Chorus chorus(44100);
    chorus.Start({.holdSamples = true});
    chorus.automation.AddSegment(Chorus::Dry, MP_CURVE_LINEAR, 0, 10000000, 0, 1);
    chorus.Push(MakeFrames(512, [](int i) { return std::sin(i * 0.1); }));
    ASSERT_EQ(chorus.player->GetSource().GetOutput().DeliverEndOfStream(), S_OK);
    EXPECT_EQ(chorus.player->GetSink().GetEndsOfStream(), 1);
    const auto buffers = chorus.player->GetSink().GetReceived();
    ASSERT_EQ(buffers.size(), 9u);
    const auto held = chorus.player->GetSink().ReadHeldSamples();
    for (size_t i = 0; i < buffers.size(); ++i)
        EXPECT_EQ(held[i], buffers[i].data) << i;
    // The automation continues during the tail.
    EXPECT_NEAR(chorus.filter->GetInputParams().At(Chorus::Dry).GetValue(), 100 * 4608 / 44100.0, 1e-3);
}

// Sounds for `frames` frames after its input has ended, but reports that its tail has no known length.
class CEndlessEffect : public DSP::CBaseCoreDSPFilter {
public:
    explicit CEndlessEffect(int frames) : frames_(frames) { tailLength_ = -1; }
    std::unique_ptr<IFilter> Clone() const override { return std::make_unique<CEndlessEffect>(*this); }
    const DSP::IConstFilterProductInfo& GetProductInfo() const override {
        static const DSP::CFilterProductInfo info;
        return info;
    }
    const DSP::IProcessInfo* GetProcessInfo() const override {
        static const DSP::CProcessInfo info(2, 2);
        return &info;
    }

protected:
    void ProcessBlock(const DSP::IConstAudioStreams& inputs, DSP::IAudioStreams& outputs, int32_t count,
                      const DSP::IConstFilterPropertiesVariations*) override {
        for (int32_t i = 0; i < count; ++i) {
            if (inputs.Get(0).GetConstBuffer()[i * inputs.Get(0).GetStride()] != 0) left_ = frames_;
            for (int32_t side = 0; side < 2; ++side)
                outputs.Get(side).GetBuffer()[i * outputs.Get(side).GetStride()] = left_ > 0 ? 0.5f : 0;
            --left_;
        }
    }

private:
    const int frames_;
    int left_ = 0;
};

TEST(BufferPipeline, ATailOfUnknownLengthEndsWhenItIsSilent) {
    constexpr int rateHz = 8000, block = 512;
    for (const auto& [soundSeconds, tailSeconds] :
         {std::pair{0.0, 1.0}, std::pair{2.5, 3.5}, std::pair{28.5, 29.5}, std::pair{1000.0, 30.0}}) {
        const auto filter = MakeComponent<CTestFilter>(
            std::make_unique<CEndlessEffect>(static_cast<int>(soundSeconds * rateHz)));
        Host::Player player(
            {.types = {Host::MakeMediaType(Host::MakeWaveFormat(SampleFormat::Float32, 2, rateHz))}},
            filter.Get(), {});
        ASSERT_EQ(player.Connect(), S_OK);
        ASSERT_EQ(player.Run(), S_OK);
        for (int song = 0; song < 2; ++song) {
            const size_t before = player.GetSink().GetData().size();
            const auto samples = MakeConstant(block);
            const std::span<const BYTE> data(reinterpret_cast<const BYTE*>(samples.data()),
                                             samples.size() * 4);
            ASSERT_EQ(player.GetSource().Push({.data = data}), S_OK);
            ASSERT_EQ(player.GetSource().GetOutput().DeliverEndOfStream(), S_OK);
            const auto frames = static_cast<int>(player.GetSink().GetData().size() - before) / 8 - block;
            EXPECT_LE(frames, std::min(tailSeconds * rateHz + block, 30.0 * rateHz));
            EXPECT_GT(frames, tailSeconds * rateHz - 2 * block);
        }
        player.Stop();
    }
}

TEST(BufferPipeline, TheTailEndsIfTheNextFilterAcceptsNoSamples) {
    Chorus chorus(44100);
    chorus.Start();
    chorus.Push(MakeFrames(512, [](int i) { return std::sin(i * 0.1); }));
    chorus.player->GetSink().GetInput().BeginFlush();
    const int64_t before = chorus.filter->pipeline.GetPosition();
    chorus.player->GetSource().GetOutput().DeliverEndOfStream();
    EXPECT_EQ(chorus.filter->pipeline.GetPosition(), before + 512);
    chorus.player->GetSink().GetInput().EndFlush();
}

} // namespace
} // namespace Ardel::Audio::DX
