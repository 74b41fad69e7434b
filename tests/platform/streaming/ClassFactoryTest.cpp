/*
 * Tests the DLL's class-object entry points against a small table of classes that
 * GetFactoryTemplates hands to the platform code. A request goes from DllGetClassObject to a
 * factory, whose CreateInstance reaches Create below, and two variables steer what Create reports
 * and returns. Object and lock counts belong to the whole process, so an object or lock left
 * behind would spoil the later checks for unloading. The last test writes the registry entries for
 * the same table into a test folder and removes them again.
 */
#include "platform/streaming/ClassFactory.h"

#include "platform/Shell.h"
#include "platform/com/Registry.h"
#include "tests/TestFolder.h"
#include "tests/platform/streaming/TestFilter.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

std::string pinLog;
HRESULT creation = S_OK;
bool createsNothing = false;

// Reports `creation` even when it returns an object, so a test can combine an error with an
// object, or success with null.
CUnknown* Create(IUnknown* outer, HRESULT* result) {
    *result = creation;
    return createsNothing ? nullptr : new TestFilter(pinLog, outer);
}

constexpr GUID otherClass = ToGuid("11112222-3333-4444-5555-666677778889");
// The second class creates nothing and has no setup data. Its id differs from the first one in the
// last digit.
constexpr CFactoryTemplate classes[] = {
    {u"Tëst", &TestFilter::classId, Create, &TestFilter::setup},
    {u"Other", &otherClass, [](IUnknown*, HRESULT*) -> CUnknown* { return nullptr; }, nullptr},
};

// Aggregates a filter: it offers the filter's interface as its own.
struct Outer final : CUnknown, IUnknown {
    Outer() : CUnknown(nullptr) {}
    DECLARE_IUNKNOWN
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        // `part` holds the filter's own IUnknown, so this query reaches the filter itself. A query
        // through one of the filter's other interfaces would come back here and recurse without
        // end.
        if (wanted == IBaseFilter::iid) return part->QueryInterface(wanted, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }
    ComPtr<IUnknown> part;
};

} // namespace

std::span<const CFactoryTemplate> GetFactoryTemplates() { return classes; }

TEST(ClassFactory, CreatesFiltersAndCountsLocks) {
    ComPtr<IClassFactory> factory;
    EXPECT_EQ(DllGetClassObject(GUID_NULL, IClassFactory::iid, factory.OutVoid()), CLASS_E_CLASSNOTAVAILABLE);
    EXPECT_EQ(DllGetClassObject(TestFilter::classId, IBaseFilter::iid, factory.OutVoid()), E_NOINTERFACE);
    EXPECT_EQ(DllCanUnloadNow(), S_OK);
    ASSERT_EQ(DllGetClassObject(TestFilter::classId, IClassFactory::iid, factory.OutVoid()), S_OK);

    ComPtr<IBaseFilter> filter;
    EXPECT_EQ(factory->CreateInstance(nullptr, IClassFactory::iid, filter.OutVoid()), E_NOINTERFACE);
    creation = E_ABORT;
    // Create returned a filter along with this error. The factory has to destroy it, which the
    // object count of 0 further down confirms.
    EXPECT_EQ(factory->CreateInstance(nullptr, IBaseFilter::iid, filter.OutVoid()), E_ABORT);
    createsNothing = true;
    EXPECT_EQ(factory->CreateInstance(nullptr, IBaseFilter::iid, filter.OutVoid()), E_ABORT);
    creation = S_OK;
    // Success without an object becomes E_OUTOFMEMORY.
    EXPECT_EQ(factory->CreateInstance(nullptr, IBaseFilter::iid, filter.OutVoid()), E_OUTOFMEMORY);
    createsNothing = false;
    EXPECT_EQ(factory->CreateInstance(nullptr, IBaseFilter::iid, filter.OutVoid()), S_OK);
    factory->LockServer(TRUE);
    factory = {};
    filter = {};
    EXPECT_EQ(CBaseObject::GetObjectCount(), 0);
    EXPECT_EQ(DllCanUnloadNow(), S_FALSE) << "locked";
    // The lock outlived the factory that took it, so a new factory can undo it.
    DllGetClassObject(TestFilter::classId, IClassFactory::iid, factory.OutVoid());
    factory->LockServer(FALSE);
    factory = {};
    EXPECT_EQ(DllCanUnloadNow(), S_OK);
}

TEST(ClassFactory, SupportsAggregation) {
    {
        auto outer = MakeComponent<Outer>();
        IUnknown* identity = outer->GetOwner();
        ComPtr<IClassFactory> factory;
        DllGetClassObject(TestFilter::classId, IClassFactory::iid, factory.OutVoid());
        ComPtr<IBaseFilter> filter;
        // With an outer object, only IUnknown may be requested: the outer object needs the inner
        // one's own IUnknown to control its lifetime.
        EXPECT_EQ(factory->CreateInstance(identity, IBaseFilter::iid, filter.OutVoid()), E_NOINTERFACE);
        ASSERT_EQ(factory->CreateInstance(identity, IUnknown::iid, outer->part.OutVoid()), S_OK);
        filter = ComPtr<IBaseFilter>::From(identity);
        ASSERT_TRUE(filter);
        EXPECT_EQ(ComPtr<IUnknown>::From(filter.Get()).Get(), identity) << "one identity";
        EXPECT_NE(outer->part.Get(), identity);
    }
    // Checked after the inner block, when the smart pointers have released both objects.
    EXPECT_EQ(CBaseObject::GetObjectCount(), 0);
}

TEST(ClassFactory, UnregistersEverythingThatItRegistered) {
    const CTestFolder folder;
    setenv("PLATFORM_REGISTRY", folder.path.c_str(), 1);
    const auto read = [](const std::string& path, const char* name) {
        HKEY key;
        std::string text = "none";
        if (RegOpenKeyEx(HKEY_CLASSES_ROOT, path, &key) != ERROR_SUCCESS) return text;
        RegQueryValueEx(key, name, text);
        RegCloseKey(key);
        // Going through c_str() cuts the text at its first zero character, so a terminator stored
        // with the value doesn't disturb the comparison.
        return std::string(text.c_str());
    };
    const std::string classKey = "CLSID\\{11112222-3333-4444-5555-666677778888}";
    // This entry lies below the key of a different class, so removing classKey would not remove
    // it.
    const std::string filterKey =
        "CLSID\\{083863F1-70DE-11D0-BD40-00A0C911CE86}\\Instance\\{11112222-3333-4444-5555-666677778888}";
    EXPECT_EQ(AMovieDllRegisterServer2(FALSE), S_OK) << "nothing there yet";
    EXPECT_EQ(AMovieDllRegisterServer2(TRUE), S_OK);
    EXPECT_EQ(read(classKey, ""), "Tëst");
    EXPECT_EQ(read(classKey + "\\InprocServer32", ""), GetModuleFileName(nullptr));
    EXPECT_EQ(read(classKey + "\\InprocServer32", "ThreadingModel"), "Both");
    EXPECT_EQ(read(filterKey, "FriendlyName"), "Tëst");
    EXPECT_EQ(read(filterKey, "Merit"), "0x00200000");
    EXPECT_EQ(AMovieDllRegisterServer2(FALSE), S_OK);
    EXPECT_EQ(read(classKey, ""), "none");
    EXPECT_EQ(read(filterKey, "FriendlyName"), "none");
    unsetenv("PLATFORM_REGISTRY");
}
