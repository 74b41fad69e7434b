// Creates and registers the plug-in's filter and property page. Hosts look for effects and for software
// synthesizers in separate registry keys, so the filter is registered in both.
#include "dxwrapper/Server.h"

#include "dsp/PluginDefinition.h"
#include "dxwrapper/DXPlug.h"
#include "dxwrapper/PropertyPage.h"
#include "platform/Text.h"
#include "platform/com/Registry.h"
#include "platform/streaming/ClassFactory.h"

#include <exception>

namespace Ardel::Audio::DX {

namespace {

constexpr const char* EffectsKey = "DXPlugins\\";
constexpr const char* SoftSynthsKey = "MfxSoftSynths\\";
constexpr DWORD NormalMerit = 0x200000;

const WCHAR* GetFilterDisplayName() {
    static const std::u16string name = MultiByteToWideChar(Plugin::GetPluginProductInfo().GetName());
    return name.c_str();
}

const AMOVIESETUP_FILTER& GetFilterSetup() {
    // GUID_NULL means "any audio format" here, and "any filter" below.
    static constexpr AMOVIESETUP_MEDIATYPE audio = {&MEDIATYPE_Audio, &GUID_NULL};
    static constexpr AMOVIESETUP_PIN pins[] = {
        {.strName = u"Input",
         .bRendered = FALSE,
         .bOutput = FALSE,
         .bZero = FALSE,
         .bMany = FALSE,
         .clsConnectsToFilter = &GUID_NULL,
         .strConnectsToPin = u"Output",
         .nMediaTypes = 1,
         .lpMediaType = &audio},
        {.strName = u"Output",
         .bRendered = FALSE,
         .bOutput = TRUE,
         .bZero = FALSE,
         .bMany = FALSE,
         .clsConnectsToFilter = &GUID_NULL,
         .strConnectsToPin = u"Input",
         .nMediaTypes = 1,
         .lpMediaType = &audio},
    };
    static const AMOVIESETUP_FILTER setup = {&Plugin::GetFilterClassId(), GetFilterDisplayName(), NormalMerit,
                                             std::size(pins), pins};
    return setup;
}

Plugin::CAudioPluginDefinition BuildPluginDefinition() {
    return {.effect = Plugin::CreateFilter(),
            .gui = Plugin::CreatePluginGUI(),
            .defaultOutputRefreshRateHz = Plugin::GetDefaultOutputRefreshRate(),
            .productInfo = &Plugin::GetPluginProductInfo(),
            .packageInfo = &Plugin::GetPluginPackageInfo(),
            .options = Plugin::GetPluginOptions()};
}

// If the filter isn't available or the definition contains no effect, this returns null and *result stays
// S_OK. The caller then reports that there wasn't enough memory.
CUnknown* CreateFilterInstance(IUnknown* outer, HRESULT* result) {
    constexpr double initialSampleRate = 44100;
    if (!Plugin::IsFilterAvailable()) return nullptr;
    try {
        Plugin::CAudioPluginDefinition definition = BuildPluginDefinition();
        if (!definition.effect) return nullptr;
        definition.effect->Initialize(initialSampleRate, {.variationsCount = DSP::CurveRampVectors});
        return new CDXPlug(outer, GetFilterSetup(), Plugin::GetPropertyPageClassId(), IsSoftSynthRegistered(),
                           std::move(definition));
    } catch (const std::bad_alloc&) {
        *result = E_OUTOFMEMORY;
    } catch (const std::exception&) { // for example, no thread could be started
        *result = E_FAIL;
    }
    return nullptr;
}

CUnknown* CreatePropertyPage(IUnknown* outer, HRESULT*) { return new CDXPlugPropPage(outer); }

HRESULT WriteRegistryEntry(const char* parent, const CFactoryTemplate& entry) {
    HKEY key = nullptr;
    LONG error = RegCreateKeyEx(HKEY_CLASSES_ROOT, parent + ToText(*entry.classId), &key);
    if (error != ERROR_SUCCESS) return HRESULT_FROM_WIN32(error);
    const std::string name = WideCharToMultiByte(entry.name);
    // Intended: only the size of the empty texts includes the terminating zero.
    constexpr DWORD emptyTextSize = 1;
    error = RegSetValueEx(key, "Description", name.data(), static_cast<DWORD>(name.size()));
    for (const char* const value : {"HelpFilePath", "HelpFileTopic"})
        if (error == ERROR_SUCCESS) error = RegSetValueEx(key, value, "", emptyTextSize);
    RegCloseKey(key);
    return HRESULT_FROM_WIN32(error);
}

} // namespace

bool IsSoftSynthRegistered() {
    for (const CFactoryTemplate& entry : GetFactoryTemplates()) {
        if (!entry.setup) continue; // not a filter
        HKEY key = nullptr;
        if (RegOpenKeyEx(HKEY_CLASSES_ROOT, SoftSynthsKey + ToText(*entry.classId), &key) != ERROR_SUCCESS)
            return false;
        RegCloseKey(key);
    }
    return true;
}

} // namespace Ardel::Audio::DX

using namespace Ardel::Audio;

std::span<const CFactoryTemplate> GetFactoryTemplates() {
    static const CFactoryTemplate classes[] = {
        {DX::GetFilterDisplayName(), &Plugin::GetFilterClassId(), DX::CreateFilterInstance,
         &DX::GetFilterSetup()},
        {DX::GetFilterDisplayName(), &Plugin::GetPropertyPageClassId(), DX::CreatePropertyPage, nullptr},
    };
    return classes;
}

extern "C" __attribute__((visibility("default"))) HRESULT DllRegisterServer() {
    HRESULT result = AMovieDllRegisterServer2(TRUE);
    for (const CFactoryTemplate& entry : GetFactoryTemplates()) {
        if (!entry.setup) continue;
        for (const char* const parent : {DX::EffectsKey, DX::SoftSynthsKey})
            if (SUCCEEDED(result)) result = DX::WriteRegistryEntry(parent, entry);
    }
    return result;
}

extern "C" __attribute__((visibility("default"))) HRESULT DllUnregisterServer() {
    const HRESULT result = AMovieDllRegisterServer2(FALSE);
    if (FAILED(result)) return result;
    for (const CFactoryTemplate& entry : GetFactoryTemplates())
        for (const char* const parent : {DX::EffectsKey, DX::SoftSynthsKey})
            DeleteKeyRecursive(HKEY_CLASSES_ROOT, parent + ToText(*entry.classId));
    return result;
}
