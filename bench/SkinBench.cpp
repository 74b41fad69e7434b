// Checks that a large skin opens fast enough if its pictures are already in memory.
#include "SkinEngine/ui/SkinWindow.h"
#include "tests/TestFolder.h"
#include "tests/gui/widget/HostWindow.h"

#include <chrono>
#include <cstdio>

namespace {

// One more opening than Runs takes place, because the first isn't compared with the limit.
constexpr int Knobs = 60, Pictures = 200, KnobFrames = 64, Runs = 10;
constexpr double MaxMs = 150;

void SavePicture(const std::string& path, int width, int height, uint32_t color) {
    platform::headless::SavePng(
        {width, height, std::vector<uint32_t>(static_cast<size_t>(width) * height, color)}, path);
}

// Writes the pictures and a skin that uses them into the folder, and returns what main passes to
// OpenSkin as the skin's file name.
std::string MakeSkin(const CTestFolder& folder) {
    // A strip of 40 x 2560 pixels, one 40 x 40 frame below the other. All knobs share it.
    SavePicture(folder.At("knob.png"), 40, 40 * KnobFrames, 0x808080);
    std::string skin = "<SKIN width=\"1000\" height=\"800\"><COLUMN reflow=\"true\" height=\"100%\">";
    for (int i = 0; i < Knobs; ++i) {
        // Links each knob to its own parameter, from p0 to p59.
        const std::string id = "p" + std::to_string(i);
        skin += "<PARAM id=\"" + id +
                "\" min=\"0\" max=\"1\"/><IMAGE_PARAM_KNOB image=\"knob.png\" param_id=\"" + id + "\"/>";
    }
    for (int i = 0; i < Pictures; ++i) {
        const std::string name = "picture" + std::to_string(i) + ".png";
        // Repeats i in the three colour bytes: 18 gives 0x121212. This works up to 255, and the
        // last picture has 199.
        const uint32_t grey = 0x10101u * i; // a different one for each picture
        SavePicture(folder.At(name), 32, 32, grey);
        skin += "<IMAGE image=\"" + name + "\"/>";
    }
    return folder.Write("skin.xml", skin + "</COLUMN></SKIN>");
}

} // namespace

int main() {
    const CTestFolder folder;
    Ardel::GUI::CHostWindow host;
    const std::string file = MakeSkin(folder);
    double best = 1e9;
    for (int run = 0; run <= Runs; ++run) { // run 0 also reads the pictures, so it doesn't count
        // A new window for each run. It is constructed before the clock starts and destroyed after
        // the time is taken, so neither step counts.
        Ardel::AppEngine::CGUISkinWindow skin;
        const auto start = std::chrono::steady_clock::now();
        constexpr bool visible = true;
        if (!skin.OpenSkin(&host.widget, file.c_str(), visible)) {
            std::puts("The skin cannot be opened.");
            return 1;
        }
        // Within the measured time, so that work the skin has left to the message queue counts as
        // part of opening it.
        platform::headless::RunUntilIdle();
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        if (run == 0)
            std::printf("opening the skin and reading its pictures: %.1f ms\n", time.count());
        else
            best = std::min(best, time.count());
    }
    std::printf("opening it again, with %d knobs and %d pictures: %.1f ms (limit %.0f ms)\n", Knobs, Pictures,
                best, MaxMs);
    return best < MaxMs ? 0 : 1;
}
