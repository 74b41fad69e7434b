#include "dsp/PluginDefinition.h"
#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseFilter.h"
#include "platform/streaming/ClassFactory.h"
#include "tests/dxwrapper/PluginDefinition.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::DX {

TEST(Server, CreatesNoFilterWithoutAnEffect) {
    for (const bool hasEffect : {false, true}) {
        Plugin::canCreateFilter = hasEffect;
        ComPtr<IClassFactory> factory;
        ASSERT_EQ(DllGetClassObject(Plugin::GetFilterClassId(), IClassFactory::iid, factory.OutVoid()), S_OK);
        ComPtr<IBaseFilter> filter;
        const HRESULT result = factory->CreateInstance(nullptr, IBaseFilter::iid, filter.OutVoid());
        EXPECT_EQ(SUCCEEDED(result), hasEffect);
        EXPECT_EQ(static_cast<bool>(filter), hasEffect);
    }
}

} // namespace Ardel::Audio::DX
