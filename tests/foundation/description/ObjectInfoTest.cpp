#include "foundation/description/ActionInfo.h"
#include "foundation/description/CustomProperty.h"
#include "foundation/description/ProductInfo.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::DataModel;
using namespace Ardel::DataModel::Objects;

TEST(ObjectInfo, SettersAlwaysNotifyAndCopyingNotifiesOnce) {
    CStringInfo info("Name", nullptr, "text");
    EXPECT_STREQ(info.GetDescription(), "");
    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    info.GetInfoChangedEvent().AddListener(count);
    info.SetName("Name");
    EXPECT_EQ(changes, 1);

    const CStringInfo other("Other", "long", "default");
    info.CopyFrom(static_cast<const IConstObjectInfo&>(other));
    EXPECT_STREQ(info.GetName(), "Other");
    EXPECT_STREQ(info.GetDefaultValue(), "text");
    info = other;
    EXPECT_STREQ(info.GetDefaultValue(), "default");
    EXPECT_EQ(changes, 3);
}

TEST(ObjectInfo, ActionDestroysOnlyGraphicsThatItOwns) {
    struct CGraphic : Graphics::I2DGraphicsBase {
        explicit CGraphic(int& count) : alive(count) { ++alive; }
        ~CGraphic() override { --alive; }
        int& alive;
    };
    int alive = 0;
    CGraphic borrowed(alive);
    {
        CActionInfo info("Open", "", new CGraphic(alive), true);
        info.SetGraphics(&borrowed, false);
        EXPECT_EQ(alive, 1);
        EXPECT_EQ(info.GetGraphics(), &borrowed);
    }
    EXPECT_EQ(alive, 1);
}

TEST(CustomPropertyInfo, CopiesTheDefaultValue) {
    const CCustomPropertyInfo info;
    EXPECT_STREQ(info.GetDefaultValue().GetTypeId(), "{161949FE-1A10-44e5-80F6-0B946CA65F5B}");
    CCustomPropertyInfo copy(info);
    EXPECT_NE(&copy.GetDefaultValue(), &info.GetDefaultValue());
    EXPECT_TRUE(copy.GetDefaultValue().IsEqual(info.GetDefaultValue()));

    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    copy.GetInfoChangedEvent().AddListener(count);
    copy.SetDefaultValue(copy.GetDefaultValue());
    copy.CopyFrom(info);
    EXPECT_EQ(changes, 2);
}

TEST(CustomPropertyInfo, EmptyValueCanBeCreatedFromItsClassIdentifier) {
    const auto value = Runtime::Create<IDynamicPropertyValue>(CEmptyDynamicPropertyValue::TypeId);
    ASSERT_TRUE(value);
    EXPECT_NE(Runtime::Query<CEmptyDynamicPropertyValue>(*value), nullptr);
    EXPECT_EQ(value->QueryInterface(IDynamicPropertyValue::InterfaceId), nullptr);
}

TEST(ProductInfo, ShortNameFallsBackToTheFullName) {
    CProductInfo info("Maker", "Full Name", "1.0", nullptr, "");
    EXPECT_STREQ(info.GetShortName(), "Full Name");
    CProductInfo copy(info);
    copy.SetName("New Name");
    EXPECT_STREQ(copy.GetShortName(), "Full Name");
    EXPECT_EQ(copy.GetCopyright(), nullptr);

    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    info.GetInfoChangedEvent().AddListener(count);
    info.SetManufacturer("Maker");
    info.SetShortName("");
    EXPECT_EQ(changes, 0);
    info.SetVersion("1.0");
    EXPECT_EQ(changes, 1);

    info.SetShortName("Short");
    EXPECT_EQ(changes, 2);
    copy.CopyFrom(info);
    EXPECT_STREQ(copy.GetName(), "Full Name");
    EXPECT_STREQ(copy.GetShortName(), "Short");
    copy.SetShortName(copy.GetName());
    EXPECT_STREQ(copy.GetShortName(), "Full Name");
}
