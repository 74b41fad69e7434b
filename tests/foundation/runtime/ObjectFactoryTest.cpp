#include "foundation/runtime/ObjectFactory.h"
#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/DataBuffer.h"

#include <gtest/gtest.h>

using namespace Ardel;

namespace {

struct CThing {
    static constexpr const char* TypeId = "{thing}";
    static constexpr const char* InterfaceId = TypeId;
};

} // namespace

TEST(ObjectFactory, CreatesOnlyRegisteredPairsOfClassAndInterface) {
    using Math::CConstantFunction, Math::IFunction, Math::IBinaryFunction, Serialization::CDataBuffer;
    EXPECT_NE(Runtime::Create<IFunction>(CConstantFunction::TypeId), nullptr);
    EXPECT_NE(Runtime::Create<IBinaryFunction>(Math::CConstantBinaryFunction::TypeId), nullptr);
    EXPECT_NE(Runtime::Create<CDataBuffer>(CDataBuffer::TypeId), nullptr);
    EXPECT_EQ(Runtime::Create<IBinaryFunction>(CConstantFunction::TypeId), nullptr);
    EXPECT_EQ(Runtime::CreateObject(CConstantFunction::TypeId, CConstantFunction::TypeId), nullptr);
    EXPECT_EQ(Runtime::CreateObject(nullptr, nullptr), nullptr);
    EXPECT_FALSE(Runtime::IsRegistered("", ""));
}

TEST(ObjectFactory, KeepsTheFirstRegistration) {
    const auto* factory = Runtime::TObjectFactory<CThing, CThing>::GetInstance();
    EXPECT_TRUE(Runtime::RegisterFactory("{thing}", "{thing}", factory));
    EXPECT_FALSE(Runtime::RegisterFactory("{thing}", "{thing}", nullptr));
    EXPECT_NE(Runtime::Create<CThing>("{thing}"), nullptr);
}
