// Feeds the skin parser and the data model with whatever the fuzzer comes up with. It needs the
// packages clang and libclang-rt-14-dev, which tools/prepare does not install:
//
//   cmake --preset fuzz && cmake --build --preset fuzz --target fuzz_skin
//   mkdir -p /tmp/corpus && build/fuzz/bin/fuzz_skin -dict=tests/fuzz/skin.dict /tmp/corpus tests/fuzz/skins
#include "SkinEngine/model/SkinModelFactory.h"
#include "tests/SkinEngine/model/ModelFixture.h"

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
    timer.Tick();
    invoker.RunPosted();
    CSkinModel onlyUsed(&timer, &invoker, &log);
    CSkinModelFactory(log, parser, onlyUsed).ParseString(document.c_str(), true);
    return 0;
}
