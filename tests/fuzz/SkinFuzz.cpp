// Parses the fuzzer's input as a skin, and changes all values of the resulting model. The fuzzer needs the
// packages clang and libclang-rt-14-dev, which tools/prepare does not install:
//
//   cmake --preset fuzz && cmake --build --preset fuzz --target fuzz_skin
//   mkdir -p /tmp/corpus /tmp/found
//   build/fuzz/bin/fuzz_skin -fork=1 -ignore_crashes=1 -ignore_timeouts=1 -ignore_ooms=1 -entropic=0 \
//       -max_len=1500 -timeout=60 -rss_limit_mb=2500 -max_total_time=3600 -artifact_prefix=/tmp/found/ \
//       -dict=tests/fuzz/skin.dict /tmp/corpus tests/fuzz/skins
//
// With -fork=1, the fuzzer continues after a failure. To repeat one, pass only its file from /tmp/found.
#include "SkinEngine/model/SkinModelFactory.h"
#include "tests/SkinEngine/model/ModelFixture.h"
#include "tests/fuzz/MoveEverything.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace Ardel::AppEngine;
    const std::string document(reinterpret_cast<const char*>(data), size);
    Ardel::System::CManualTimer timer;
    Ardel::System::CManualInvoker invoker;
    Ardel::CoreUtilities::CMemMessageLog log;
    CSkinModel model(&timer, &invoker, &log);
    CSkinParser parser(log);
    CSkinModelFactory factory(log, parser, model);
    factory.ParseString(document.c_str(), false);
    MoveEverything(model);
    timer.Tick();
    invoker.RunPosted();
    CSkinModel onlyUsed(&timer, &invoker, &log);
    CSkinModelFactory(log, parser, onlyUsed).ParseString(document.c_str(), true);
    return 0;
}
