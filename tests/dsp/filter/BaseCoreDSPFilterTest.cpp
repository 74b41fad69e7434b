/*
 * Checks which core operations the filter base class calls and in what order, and how two mono
 * filters are joined into one stereo filter. CProbe logs its core operations as words in a string,
 * so that a test can compare whole call sequences. CFilterRig initializes a filter and supplies
 * its blocks and parameter ramps, while CStereoProbe holds two probes and exposes them, so that a
 * test can change one side and look at the combined result. The last tests cover the timing of
 * output data and the mapping between control and parameter values.
 */
#include "dsp/filter/BaseCoreDSPFilter.h"
#include "dsp/chorus/Chorus.h"
#include "dsp/chorus/StereoModulationFilter.h"
#include "dsp/filter/ControlValue.h"
#include "foundation/serialization/MemDataObject.h"
#include "tests/dsp/FilterRig.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

namespace Ardel::Audio::DSP {

namespace {

using DataModel::Objects::CParamInfo;

// Records which core operations the base class calls.
class CProbe : public CBaseCoreDSPFilter {
public:
    CProbe() {
        // Seven entries are needed because UpdateParams and ProcessBlock read the parameter with
        // index 6.
        inputParamsInfo_.store.SetCount(7, false);
        const CParamInfo level(DataModel::Objects::ParamContinuous, 0, 1, 0, "Level", "", "");
        outputParamsInfo_.store.SetCount(2, false);
        outputParamsInfo_.At(0) = outputParamsInfo_.At(1) = level;
        outputStringsInfo_.store.SetCount(1, false);
        changes_.store.SetCount(1, false);
        // The stereo test finds this value again at index 2, which is the first output of the
        // right filter.
        outputs_.SetValue(0, 0.25);
    }
    std::unique_ptr<IFilter> Clone() const override { return std::make_unique<CProbe>(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override {
        static const CFilterProductInfo info;
        return info;
    }
    const IProcessInfo* GetProcessInfo() const override { return processInfo; }
    const IValues<double>& GetOutputParamsValues() const override { return outputs_; }
    IChanges& GetOutputStringsChanges() override { return changes_; }
    IOutputDataSync* GetOutputDataSync() override { return sync; }

    // The factor scales what the probe stores in phase, so its sign shows which half of a stereo
    // filter a probe is.
    void SetPhaseFactor(double factor) { phaseFactor_ = factor; }
    void Reset() override { calls += "reset "; }

    // Points to a static object, so the pointer stays valid when Clone copies it. A test may
    // replace it, even with null.
    const IProcessInfo* processInfo = &GetMono();
    IOutputDataSync* sync = nullptr;
    std::string calls;
    double phase = 0;
    bool pending = false;
    using CBaseCoreDSPFilter::tailLength_;

protected:
    void Prepare(const CFilterInitData&) override { calls += "prepare "; }
    void UpdateParams(const CDynamicParamsValues& values) override {
        // Here phase is the value of the parameter. After a block with variations it is the change
        // per frame instead.
        phase = phaseFactor_ * values.GetValue(6);
        calls += "params ";
    }
    void ProcessBlock(const IConstAudioStreams& inputs, IAudioStreams& outputs, int32_t,
                      const IConstFilterPropertiesVariations* variations) override {
        // The digits are the input and output channel counts: "block11" has one channel each way,
        // "block00" has none.
        calls += "block" + std::to_string(inputs.GetCount()) + std::to_string(outputs.GetCount()) + " ";
        if (variations) phase = phaseFactor_ * variations->GetVariations(InputParams).Get(0).GetValue(6);
    }
    void AfterProcess(const CFilterProcessData&) override { calls += "after "; }
    void Skip(int32_t frames, const IConstFilterPropertiesVariations*) override {
        calls += "skip" + std::to_string(frames) + " ";
    }
    bool HasPendingTail() const override { return pending; }

private:
    static const IProcessInfo& GetMono() {
        static const CProcessInfo info(1, 1);
        return info;
    }
    CParamsValues outputs_{2};
    double phaseFactor_ = 1;
    CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty, IChanges> changes_;
};

// The using declarations let the tests reach the two inner probes directly. Clone copies the whole
// object, so the copying of the base class must leave the clone independent of its source.
class CStereoProbe : public TStereoModulationFilter<CProbe> {
public:
    std::unique_ptr<IFilter> Clone() const override { return std::make_unique<CStereoProbe>(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override { return first_.GetProductInfo(); }
    using TStereoModulationFilter::first_;
    using TStereoModulationFilter::second_;
};

} // namespace

TEST(BaseCoreDSPFilter, CallsTheCoreOperationsInOrder) {
    CProbe filter;
    CFilterRig rig(filter);
    // The rig's constructor has already initialized the filter. The parameters must be known
    // before Reset runs.
    EXPECT_EQ(filter.calls, "prepare params reset ");
    // These properties carry no change flags, so SetParamsValues must not lead to a call of
    // UpdateParams.
    CFilterProperties unchanged;
    unchanged.ResizeToFilter(filter);
    filter.calls.clear();
    filter.SetParamsValues(unchanged);
    // An empty block never reaches ProcessBlock, but AfterProcess still runs.
    filter.Process({});
    EXPECT_EQ(filter.calls, "after ");

    std::vector<float> samples(512, 1.0f);
    // Clears the log first, so that each expectation sees only the calls of the latest tail block.
    const auto playTail = [&] {
        filter.calls.clear();
        return filter.ProcessTail(rig.GetBlock(samples, 512));
    };
    EXPECT_FALSE(playTail()); // the tail length is 0
    EXPECT_EQ(filter.calls, "skip512 ");
    // The ones in the buffer must be replaced by silence even though the filter has only been
    // skipped.
    EXPECT_EQ(samples, std::vector<float>(512));
    // A block with input starts the tail again from its beginning.
    filter.Process(rig.GetBlock(samples, 512));
    filter.tailLength_ = 600;
    // With a tail of 600 frames, the blocks of 512 begin at 0, 512 and 1024, so the results are
    // true, true and false.
    EXPECT_TRUE(playTail());
    EXPECT_TRUE(playTail()); // the tail had not ended at the beginning of this block
    EXPECT_EQ(filter.calls, "block11 after ");
    EXPECT_FALSE(playTail());
    // A parameter that changes during silence must still reach the filter. No ramp is played, so
    // UpdateParams gets the end value 3 after the skip.
    rig.RampTo(6, 3);
    EXPECT_FALSE(playTail());
    EXPECT_EQ(filter.calls, "skip512 params ");
    EXPECT_EQ(filter.phase, 3);
    // Pending sound keeps the tail alive although its length has long been exceeded.
    filter.pending = true;
    EXPECT_TRUE(playTail());
    filter.pending = false;
    // A negative length stands for a tail that doesn't end.
    filter.tailLength_ = -1;
    EXPECT_TRUE(playTail());
}

TEST(BaseCoreDSPFilter, ChoosesItsConfiguration) {
    CProcessInfo info(1, 2);
    info.configurations.store.SetCount(1, false);
    CProbe filter;
    filter.processInfo = &info;
    CFilterInitData init;
    // The list holds one configuration, so only index 0 selects from it. Negative and too large
    // indices fall back to the process info, which is itself a configuration.
    for (const auto& [index, expected] : {std::pair<int, const IIOConfiguration*>{-1, &info},
                                          {0, &info.configurations.Get(0)},
                                          {1, &info},
                                          {-5, &info}}) {
        init.ioConfigurationIndex = index;
        filter.Initialize(44100, init);
        EXPECT_EQ(filter.GetCurrentIOConfiguration(), expected) << index;
    }
    filter.processInfo = nullptr;
    EXPECT_EQ(filter.GetCurrentIOConfiguration(), nullptr);
    // A count of 0 takes over the count of the other side, so 0 in and 4 out become 4 and 4. If
    // both are 0, the result is stereo.
    for (const auto& [in, out, expectedIn, expectedOut] :
         {std::array{1, 0, 1, 1}, {0, 0, 2, 2}, {0, 4, 4, 4}, {1, 2, 1, 2}}) {
        int inputs, outputs;
        GetChannelCounts(CIOConfiguration(in, out), inputs, outputs);
        EXPECT_EQ(std::pair(inputs, outputs), std::pair(expectedIn, expectedOut));
    }
}

TEST(StereoFromMonoFilter, ProcessesEachChannelWithItsOwnFilter) {
    using PluginsFilters::CChorus;
    CChorus mono;
    TStereoFromMonoFilter<CChorus> original;
    // The clone is used from here on, so the test also fails if cloning loses a part of the
    // filter.
    const auto stereo = original.Clone();
    EXPECT_EQ(stereo->GetInputParamsInfo().GetCount(), CChorus::ParamsCount);
    EXPECT_STREQ(stereo->GetProductInfo().GetName(), mono.GetProductInfo().GetName());
    CFilterRig rig(*stereo);
    constexpr size_t frames = 1000;
    std::vector<float> sides[2] = {std::vector<float>(frames), std::vector<float>(frames)}, both;
    // The impulses come every 50 frames on the left and every 51 on the right, so swapped or mixed
    // channels would be noticed.
    for (size_t i = 0; i < frames; ++i)
        for (size_t side = 0; side < 2; ++side)
            both.push_back(sides[side][i] = i % (50 + side) == 0 ? 1.0f : 0);
    rig.RampTo(CChorus::Dry, 30);
    rig.ProcessInPlace(both, frames);
    // Each side is played alone through a fresh mono filter with the same ramp and must match
    // exactly, without a tolerance.
    for (size_t side = 0; side < 2; ++side) {
        const auto alone = mono.Clone();
        CFilterRig aloneRig(*alone);
        aloneRig.RampTo(CChorus::Dry, 30);
        aloneRig.ProcessInPlace(sides[side], frames);
        for (size_t i = 0; i < frames; ++i)
            ASSERT_EQ(both[2 * i + side], sides[side][i]) << i;
    }
}

TEST(StereoFromMonoFilter, StoresTheStatesOfBothFilters) {
    struct CRememberingProbe : CProbe, virtual Serialization::ISerializable {
        // Nothing in this test clones the probe.
        std::unique_ptr<IFilter> Clone() const override { return nullptr; }
        ISerializable* GetInternalDSPState() override { return this; }
        bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
            return writer.WriteInt("memory", memory);
        }
        bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
            return reader.ReadInt("memory", memory);
        }
        int32_t memory = 0;
    };
    struct CStereo : TStereoFromMonoFilter<CRememberingProbe> {
        using TStereoFromMonoFilter::first_;
        using TStereoFromMonoFilter::second_;
    };
    CStereo stereo, other;
    stereo.first_.memory = 3;
    stereo.second_.memory = 4;
    Serialization::CMemDataObject stored;
    // Both filters write under the name "memory", so getting 3 and 4 back proves that the stereo
    // state keeps the two apart.
    EXPECT_TRUE(stored.WriteObject("state", *stereo.GetInternalDSPState()));
    EXPECT_TRUE(stored.ReadObject("state", *other.GetInternalDSPState()));
    EXPECT_EQ(other.first_.memory, 3);
    EXPECT_EQ(other.second_.memory, 4);
    // Plain probes have no state, so their combination must have none either.
    EXPECT_EQ(CStereoProbe().GetInternalDSPState(), nullptr);
}

// If GetInternalDSPState changed the filter, the thread sanitizer would report it.
TEST(StereoFromMonoFilterThreads, TwoThreadsMayGetItsState) {
    CStereoProbe stereo;
    const auto ask = [&] { EXPECT_EQ(stereo.GetInternalDSPState(), nullptr); };
    // The threads are joined when they go out of scope, which happens before ask and stereo are
    // destroyed.
    const std::jthread first(ask), second(ask);
}

TEST(StereoModulationFilter, CombinesTheOutputsOfTwoFilters) {
    CStereoProbe stereo;
    // The outputs of the left filter come first: indices 0 and 1 are left, 2 and 3 are right.
    const auto& infos = stereo.GetOutputParamsInfo();
    ASSERT_EQ(infos.GetCount(), 4);
    EXPECT_STREQ(infos.Get(1).GetName(), "Level (L)");
    EXPECT_STREQ(infos.Get(2).GetName(), "Level (R)");
    EXPECT_EQ(stereo.GetOutputParamsValues().GetCount(), 4);
    EXPECT_EQ(stereo.GetOutputParamsValues().GetValue(2), 0.25);
    // Each probe has one output string, so index 1 must lead to index 0 of the right filter.
    stereo.GetOutputStringsChanges().Get(1).SetDirty();
    EXPECT_TRUE(stereo.second_.GetOutputStringsChanges().Get(0).IsDirty());
    stereo.PrepareOutputValues();
    // Preparing the values again must not append them to the earlier ones.
    EXPECT_EQ(stereo.GetOutputParamsValues().GetCount(), 4);

    const auto clone = stereo.Clone(); // must use its own two filters
    clone->GetOutputStringsChanges().Get(0).SetDirty();
    EXPECT_FALSE(stereo.GetOutputStringsChanges().Get(0).IsDirty());

    EXPECT_EQ(stereo.GetOutputDataSync(), nullptr);
    COutputDataSync sync;
    // It is enough that one of the two filters has a sync object.
    stereo.second_.sync = &sync;
    sync.SetRefreshRate(50);
    ASSERT_NE(stereo.GetOutputDataSync(), nullptr);
    EXPECT_EQ(stereo.GetOutputDataSync()->GetRefreshRate(), 50);
    stereo.first_.tailLength_ = 5;
    EXPECT_EQ(stereo.GetTailLength(), 5);
    stereo.second_.tailLength_ = -1;
    // The endless tail wins, although -1 is smaller than 5, so a plain maximum would be wrong.
    EXPECT_EQ(stereo.GetTailLength(), -1);
}

TEST(StereoModulationFilter, GivesTheTwoFiltersOppositePhases) {
    CStereoProbe stereo;
    CFilterRig rig(stereo);
    EXPECT_EQ(stereo.first_.phase, -25);
    EXPECT_EQ(stereo.second_.phase, 25);
    rig.RampTo(6, 0);
    std::vector<float> samples(20);
    // The phase goes from 25 to 0 in 10 frames, which is -2.5 per frame on the right and the
    // opposite on the left.
    stereo.Process(rig.GetBlock(samples, 10));
    EXPECT_EQ(stereo.first_.phase, 2.5);
    EXPECT_EQ(stereo.second_.phase, -2.5);
    EXPECT_EQ(stereo.second_.calls, "prepare reset params reset block11 after ");

    stereo.second_.calls.clear();
    CAudioStream one(samples.data(), 0, 10, 1);
    CAudioStreamToStreams mono(&one);
    stereo.Process({&mono, &mono, 10}); // has no channel for the right filter
    // The right filter is still called, but with no channels, so a filter used here must cope with
    // empty streams.
    EXPECT_EQ(stereo.second_.calls, "block00 after ");
    stereo.first_.tailLength_ = 0;
    stereo.second_.tailLength_ = -1;
    // One filter that still sounds is enough to keep the stereo tail going.
    EXPECT_TRUE(stereo.ProcessTail(rig.GetBlock(samples, 10)));
}

TEST(OutputDataSync, IsDueAtItsRate) {
    COutputDataSync sync;
    // New objects are due at once, and setting the rates doesn't change that; only Reset starts
    // the waiting time.
    EXPECT_TRUE(sync.IsDue());
    sync.SetRefreshRate(50);
    sync.SetSampleRate(44100);
    EXPECT_TRUE(sync.IsDue());
    sync.Reset();
    // 44100 / 50 is 882 frames, so 881 are one too few.
    sync.Advance(881);
    EXPECT_FALSE(sync.IsDue());
    sync.Advance(1);
    EXPECT_TRUE(sync.IsDue());
    sync.Reset();
    sync.SetRefreshRate(0);
    // Without a refresh rate there is no interval to wait for, so it is due even directly after
    // Reset.
    EXPECT_TRUE(sync.IsDue());
}

TEST(ControlValue, MapsThroughRangeAndCurve) {
    // Only the range and the curve vary here; the other members are fixed because the interface
    // demands them.
    class CSetting : public Plugin::IMIDICCSetting {
    public:
        CSetting(double min, double max, DataModel::Objects::EParamValueCurve curve)
            : min_(min), max_(max), curve_(curve) {}
        void SetMIDIEnabled(bool) override {}
        bool IsMIDIEnabled() const override { return true; }
        int GetType() const override { return 0; }
        void SetType(int) override {}
        int GetChannel() const override { return 0; }
        void SetChannel(int) override {}
        int GetNumber() const override { return 0; }
        void SetNumber(int) override {}
        void SetAutomationEnabled(bool) override {}
        bool IsAutomationEnabled() const override { return true; }
        DataModel::Objects::EParamValueCurve GetCurve() const override { return curve_; }
        void SetCurve(int) override {}
        double GetMin() const override { return min_; }
        void SetMin(double) override {}
        double GetMax() const override { return max_; }
        void SetMax(double) override {}
        Core::IEventProvider& GetChangedEvent() override { return changed_; }

    private:
        double min_, max_;
        DataModel::Objects::EParamValueCurve curve_;
        Core::CEventProvider changed_;
    };
    using namespace DataModel::Objects;
    const CParamInfo info(ParamContinuous, 0, 100, 0, "", "", "");
    const CSetting linear(20, 60, CurveLinear), backwards(60, 20, CurveLinear), square(0, 100, CurveSquare);
    // (40 - 20) / (60 - 20) is 0.5, and back again 20 + 0.25 * 40 is 30. The value 10 lies below
    // the range and is limited to 0.
    EXPECT_DOUBLE_EQ(ParamValueToControlValue(info, linear, 40), 0.5);
    EXPECT_DOUBLE_EQ(ControlValueToParamValue(info, linear, 0.25), 30);
    EXPECT_DOUBLE_EQ(ParamValueToControlValue(info, linear, 10), 0);
    // The minimum may exceed the maximum, which reverses the direction: (60 - 50) / 40 is 0.25.
    EXPECT_DOUBLE_EQ(ParamValueToControlValue(info, backwards, 50), 0.25);
    // The curve squares the control value, 0.5 * 0.5 * 100 = 25, and the opposite direction takes
    // the root.
    EXPECT_DOUBLE_EQ(ControlValueToParamValue(info, square, 0.5), 25);
    EXPECT_DOUBLE_EQ(ParamValueToControlValue(info, square, 25), 0.5);
}

} // namespace Ardel::Audio::DSP
