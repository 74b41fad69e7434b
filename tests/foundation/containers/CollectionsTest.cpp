#include "foundation/containers/Collections.h"
#include "foundation/containers/Views.h"
#include "foundation/core/Capture.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Ardel::Core;
using namespace Ardel::Containers;
using namespace Ardel::CoreUtilities;

namespace {

struct INumber {
    virtual int Get() const = 0;
    virtual void Set(int value) = 0;
    virtual ~INumber() = default;
};
struct CNumber : virtual INumber {
    CNumber(int value = 0) : value(value) {}
    explicit CNumber(const INumber& other) : value(other.Get()) {}
    int Get() const override { return value; }
    void Set(int v) override { value = v; }
    int value;
};
struct CFixedNumber final : CNumber {
    using CNumber::CNumber;
    CFixedNumber(const CFixedNumber&) = delete;
};

using Numbers = TDynamicCollection<CNumber, INumber, IVector<INumber>>;

void Fill(Numbers& numbers, const std::vector<int>& values) {
    numbers.store.SetCount(static_cast<int32_t>(values.size()), true);
    for (int32_t i = 0; i < numbers.GetCount(); ++i)
        numbers.At(i).value = values[static_cast<size_t>(i)];
}

std::vector<int> Read(const IConstVector<INumber>& numbers) {
    std::vector<int> values;
    for (int32_t i = 0; i < numbers.GetCount(); ++i)
        values.push_back(numbers.Get(i).Get());
    return values;
}

using Values = std::vector<int>;

} // namespace

TEST(Collections, GiveAccessToTheirElementsThroughAnInterface) {
    Numbers numbers;
    EXPECT_EQ(numbers.GetCount(), 0);
    Fill(numbers, {1, 2, 3});
    IVector<INumber>& shown = numbers;
    shown.Get(2).Set(9);
    EXPECT_EQ(Read(shown), Values({1, 2, 9}));
    const Numbers copy(numbers);
    shown.Get(0).Set(5);
    EXPECT_EQ(Read(copy), Values({1, 2, 9}));

    TDynamicCollection<CNumber, INumber, IConstVector<INumber>> readOnly;
    readOnly.store.SetCount(1, true);
    EXPECT_EQ(Read(readOnly), Values({0}));

    TDynamicCollection<CFixedNumber, INumber, IVector<INumber>, TNCDynamicVector<CFixedNumber>> fixed;
    fixed.store.SetCount(2, true);
    fixed.At(1).value = 4;
    EXPECT_EQ(Read(fixed), Values({0, 4}));

    TDynamicCollection<int, int, IVector<int>> plain;
    plain.store.SetCount(2, true);
    static_cast<IVector<int>&>(plain).Get(1) = 7;
    EXPECT_EQ(plain.Get(1), 7);
}

TEST(Collections, FixedSizeCollectionsCopyTheirElements) {
    const CNumber initial[] = {1, 2};
    TCollection<CNumber, INumber, IConstVector<INumber>> numbers(2, initial);
    const INumber& first = numbers.Get(0);
    CNumber other(7);
    numbers.Set(1, other);
    other.value = 8;
    EXPECT_EQ(Read(numbers), Values({1, 7}));
    EXPECT_EQ(&numbers.Get(0), &first);
    numbers.Set(0, numbers.Get(1));
    numbers.Set(0, numbers.Get(0));
    EXPECT_EQ(Read(numbers), Values({7, 7}));

    TCollection<CNumber, INumber, IVector<INumber>> copy(numbers);
    copy.Get(0).Set(3);
    EXPECT_EQ(Read(copy), Values({3, 7}));
    EXPECT_EQ(Read(numbers), Values({7, 7}));

    TCollection<CDirty, IDirty, IVector<IDirty>> flags(3);
    flags.Get(2).SetDirty();
    EXPECT_TRUE(flags.Get(2).IsDirty());
    EXPECT_FALSE(flags.Get(1).IsDirty());
}

TEST(Collections, ValueVectorsOwnTheirTexts) {
    CTextVector texts(2);
    std::string text = "one";
    texts.SetValue(0, text.c_str());
    text[0] = 'X';
    EXPECT_STREQ(texts.GetValue(0), "one");
    EXPECT_STREQ(texts.GetValue(1), "");
    texts.SetValue(0, nullptr);
    EXPECT_STREQ(texts.GetValue(0), "");
    texts.SetValue(1, "two");
    texts.SetCount(5);
    EXPECT_STREQ(texts.GetValue(1), "two");
    EXPECT_STREQ(texts.GetValue(4), "");
}

TEST(Collections, ValueVectorsCountReferencesToTheirItems) {
    auto* item = new RefCountItem<const char*, COwnedText>(COwnedText("text"));
    {
        TRefCountItemVector<const char*> items(3);
        EXPECT_EQ(items.GetValue(0), nullptr);
        items.SetValue(0, item);
        items.SetValue(0, item);
        items.SetValue(2, item);
        EXPECT_EQ(item->GetRefCount(), 3);
        items.SetValue(0, nullptr);
        EXPECT_EQ(item->GetRefCount(), 2);
        items.SetCount(1);
        EXPECT_EQ(item->GetRefCount(), 1);
        items.SetValue(0, item);
    }
    EXPECT_EQ(item->GetRefCount(), 1);
    item->Release();

    const CNumber number(5);
    TPointersValueVector<INumber> pointers(1);
    pointers.SetPointer(0, &number);
    EXPECT_EQ(pointers.GetValue(0).Get(), 5);
}

TEST(Collections, FoldersFormATree) {
    Folder<int, int> root("Presets");
    root.subFolders.store.SetCount(2, true);
    root.subFolders.At(1) = Folder<int, int>("User");
    root.subFolders.At(1).items.store.SetCount(1, true);
    root.subFolders.At(1).items.At(0) = 12;
    root.subFolders.store.SetCount(3, true);
    IFolder<int>& shown = root;
    EXPECT_STREQ(shown.GetName(), "Presets");
    EXPECT_STREQ(shown.GetSubFolders().Get(0).GetName(), "");
    EXPECT_STREQ(shown.GetSubFolders().Get(1).GetName(), "User");
    EXPECT_EQ(shown.GetSubFolders().Get(1).GetItems().Get(0), 12);
}

TEST(Views, AdaptersExposePartOfAVector) {
    Numbers numbers;
    Fill(numbers, {1, 2, 3, 4});
    TConstVectorAdapter<INumber> window;
    EXPECT_EQ(window.GetCount(), 0);
    window.source = &numbers;
    window.first = 1;
    window.count = 2;
    EXPECT_EQ(Read(window), Values({2, 3}));
    window.first = 0;
    window.count = -1;
    Fill(numbers, {5});
    EXPECT_EQ(Read(window), Values({5}));

    TConstVectorAdapter<INumber, TDynamicVector<CNumber>> store;
    store.source = &numbers.store;
    store.count = -1;
    EXPECT_EQ(Read(store), Values({5}));

    TVectorAdapter<CNumber, INumber> seen;
    TDynamicCollection<CNumber, CNumber, IVector<CNumber>> concrete;
    concrete.store.SetCount(1, true);
    seen.source = &concrete;
    seen.count = -1;
    seen.Get(0).Set(6);
    EXPECT_EQ(Read(seen), Values({6}));

    CTextVector texts(2);
    texts.SetValue(1, "b");
    TConstValueVectorAdapter<const char*> text;
    text.source = &texts;
    text.first = 1;
    text.count = 1;
    EXPECT_STREQ(text.GetValue(0), "b");
}

TEST(Views, MultiplexersJoinTwoVectors) {
    Numbers left, right;
    TVectorMux<INumber> both(&left, &right);
    EXPECT_EQ(both.GetCount(), 0);
    Fill(right, {3, 4});
    EXPECT_EQ(Read(both), Values({3, 4}));
    Fill(left, {1, 2});
    static_cast<IVector<INumber>&>(both).Get(3).Set(5);
    EXPECT_EQ(Read(both), Values({1, 2, 3, 5}));
    both.Swap();
    EXPECT_EQ(Read(both), Values({3, 5, 1, 2}));
    both.Swap();
    EXPECT_EQ(Read(both), Values({1, 2, 3, 5}));
    EXPECT_EQ(Read(TConstVectorMux<INumber>(&left, &left)), Values({1, 2, 1, 2}));

    CTextVector none, texts(1);
    texts.SetValue(0, "a");
    const TConstValueVectorMux<const char*> values(&none, &texts);
    EXPECT_EQ(values.GetCount(), 1);
    EXPECT_STREQ(values.GetValue(0), "a");
}
