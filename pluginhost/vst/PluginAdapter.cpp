#include "pluginhost/vst/PluginAdapter.h"

#include "foundation/core/Text.h"
#include "foundation/system/Folders.h"
#include "foundation/system/Thread.h"
#include "gui/window/ThreadInvoker.h"
#include "gui/window/WindowClassManager.h"
#include "platform/streaming/BaseObject.h"
#include "platform/window/ForeignChild.h"
#include "platform/window/System.h"
#include "platform/window/Window.h"
#include "pluginhost/vst/AdoptedEffects.h"

#include <optional>

namespace Ardel::Audio::VSTHost {

using Serialization::IReadDataStream;
using Serialization::IWriteDataStream;

namespace {

constexpr int32_t StateVersion = 2;
// Version 1 stored no program number, and its chunks contain only the current program.
constexpr int32_t FirstVersionWithProgramNumber = 2;

// Loads a library and creates its effect. The destructor closes both, unless ReleaseOwnership was called.
class CLibrary {
public:
    explicit CLibrary(const char* path) {
        // A file name without a folder could load a system library.
        const Core::CCharString file = System::FindPathIgnoringCase(path);
        if (!file.IsAbsolutePath()) return;
        module_ = System::LoadDynamicLibrary(file.GetString());
        for (const char* const name : {"VSTPluginMain", "main"})
            if (!entry_) entry_ = reinterpret_cast<VstEntryPoint>(System::GetLibraryFunction(module_, name));
    }
    CLibrary(const CLibrary&) = delete;
    CLibrary& operator=(const CLibrary&) = delete;
    ~CLibrary() {
        if (effect_ && effect_->dispatcher) Dispatch(*effect_, effClose);
        if (module_) System::FreeDynamicLibrary(module_);
    }

    AEffect* CreateEffect() {
        try {
            if (entry_) effect_ = entry_(HostCallback);
        } catch (...) {
            // Caught here, because the library contains the exception's destructor, and may soon be unloaded.
        }
        return effect_ && effect_->dispatcher ? effect_ : nullptr;
    }
    void* ReleaseOwnership() {
        effect_ = nullptr;
        return std::exchange(module_, nullptr);
    }

private:
    const platform::ForeignCall call_;
    void* module_ = nullptr;
    VstEntryPoint entry_ = nullptr;
    AEffect* effect_ = nullptr;
};

bool IsUsable(const AEffect& effect) {
    return effect.processReplacing && effect.setParameter && effect.getParameter &&
           effect.numInputs <= MaxEffectChannels && effect.numOutputs <= MaxEffectChannels &&
           effect.numParams <= MaxEffectParams && effect.numPrograms <= MaxEffectPrograms;
}

Core::CCharString GetFileTitle(const char* path) { return Core::CCharString(path).DuplicateFileTitle(); }

// Returns the code with which product descriptions tell kinds of plug-ins apart.
int32_t GetProductCode(AEffect& effect) {
    constexpr int32_t synthesizer = 7;
    if (effect.flags & effFlagsIsSynth) return synthesizer;
    switch (Dispatch(effect, effGetPlugCategory)) {
    case kPlugCategUnknown:
        return 9;
    case kPlugCategEffect:
        return 2;
    case kPlugCategSynth:
        return synthesizer;
    case kPlugCategAnalysis:
        return 0;
    case kPlugCategMastering:
        return 1;
    case kPlugCategGenerator:
        return 8;
    default:
        return 10;
    }
}

} // namespace

std::vector<CShellPlugin> EnumerateShellPlugins(const char* path) {
    constexpr size_t mostPlugins = 4096; // in case a faulty library never reports the end of its list
    CLibrary library(path);
    AEffect* const effect = library.CreateEffect();
    if (!effect) return {};
    if (Dispatch(*effect, effGetPlugCategory) != kPlugCategShell) {
        Dispatch(*effect, effOpen); // because the destructor of `library` will close the effect
        constexpr int32_t notInShell = 0;
        return {{notInShell, GetFileTitle(path)}};
    }
    std::vector<CShellPlugin> plugins;
    while (plugins.size() < mostPlugins) {
        CEffectText name;
        const auto id = static_cast<int32_t>(Dispatch(*effect, effShellGetNextPlugin, 0, 0, name.text));
        if (id == 0) break; // the end of the list
        name.text[sizeof name.text - 1] = 0;
        plugins.push_back({id, name.text});
    }
    return plugins;
}

const char* CVSTPreset::GetName() const {
    if (index_ < effect_.numPrograms) name_ = CEffectText(effect_, effGetProgramNameIndexed, index_).text;
    if (name_.IsEmpty()) name_ = std::to_string(index_ + 1).c_str();
    return name_.GetString();
}

bool CVSTPreset::Load() {
    const CStateChange change(lock_);
    if (index_ >= effect_.numPrograms) return false;
    Dispatch(effect_, effSetProgram, 0, index_);
    return true;
}

class CVSTPluginAdapter::CUIThread {
public:
    CUIThread() = default;
    CUIThread(const CUIThread&) = delete;
    CUIThread& operator=(const CUIThread&) = delete;
    ~CUIThread() { DestroyWindow(window_); }
    GUI::CWin32ThreadInvokerBase& GetInvoker() { return invoker_; }
    bool IsCurrent() const { return GetWindowThreadProcessId(window_, nullptr) == GetCurrentThreadId(); }

private:
    const HWND window_ = CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    GUI::CWin32ThreadInvoker invoker_{window_};
};

// The last reference may be released on any thread, for example after saving a state. But a plug-in that was
// loaded on the UI thread must be destroyed there. So an empty command that owns the plug-in is posted to
// that thread, and both are destroyed together. `inUse` keeps our module loaded until then.
void CVSTPluginAdapter::DestroyOnLoadingThread(CVSTPluginAdapter* plugin) {
    std::shared_ptr<CVSTPluginAdapter> last(plugin);
    if (!plugin->uiThread_ || plugin->uiThread_->IsCurrent()) return;
    GUI::CWin32ThreadInvokerBase& invoker = plugin->uiThread_->GetInvoker();
    constexpr bool destroyAfter = true;
    invoker.Post(
        new Core::CFunctionCommand([last = std::move(last), inUse = std::make_shared<CBaseObject>()] {}),
        destroyAfter);
}

std::shared_ptr<CVSTPluginAdapter> CVSTPluginAdapter::Load(const char* path, int32_t shellId) {
    CLibrary library(path); // closes the effect and the library if this function returns early
    AEffect* effect;
    {
        const CScopedShellId selection(shellId);
        effect = library.CreateEffect();
    }
    if (!effect || !IsUsable(*effect)) return nullptr;
    Dispatch(*effect, effOpen);
    void* const module = library.ReleaseOwnership(); // from now on, the adapter owns both
    const std::shared_ptr<CVSTPluginAdapter> plugin(
        new CVSTPluginAdapter(*effect, module, GetFileTitle(path).GetString()), &DestroyOnLoadingThread);
    if (plugin->editor_) plugin->editor_->SetPlugin(plugin);
    return plugin;
}

CVSTPluginAdapter::CVSTPluginAdapter(AEffect& effect, void* library, const char* name)
    : uiThread_(GUI::IsWindowThread() ? std::make_unique<CUIThread>() : nullptr), library_(library),
      effect_(effect), processor_(effect, HostCallback) {
    ReadInfo(name);
    if (effect_.flags & effFlagsHasEditor) editor_ = std::make_unique<CVSTEditorAdapter>(effect_);
    for (int32_t i = 0; i < effect_.numPrograms; ++i)
        presets_.presets.emplace_back(effect_, stateLock_, i);
    AdoptedEffects::Add(effect_, *this);
}

// The plug-in may call HostCallback until it is closed. The members that such a call uses exist until then.
CVSTPluginAdapter::~CVSTPluginAdapter() {
    const platform::ForeignCall call;
    if (editor_) editor_->Close();
    processor_.Suspend();
    AdoptedEffects::Remove(effect_);
    Dispatch(effect_, effClose);
    // If the editor has been open, the library stays loaded: toolkits such as GTK register types with the
    // process that refer to the library's code, and never remove them.
    if (!editor_ || !editor_->HasBeenOpen()) System::FreeDynamicLibrary(library_);
}

void CVSTPluginAdapter::ReadInfo(const char* name) {
    const CEffectText ownName(effect_, effGetEffectName);
    const CEffectText vendor(effect_, effGetVendorString);
    info_.SetName(*ownName.text ? ownName.text : name);
    info_.SetManufacturer(vendor.text);
    info_.SetCopyright(vendor.text);
    info_.SetDescription(CEffectText(effect_, effGetProductString).text);
    info_.SetProductCode(GetProductCode(effect_));
}

// ---- state

bool CVSTPluginAdapter::SerializeTo(IWriteDataStream& writer) const {
    const Core::CAutoLock hold(stateLock_);
    bool ok = writer.WriteInt("version", StateVersion);
    ok &= writer.WriteBool("bypassed", processor_.IsBypassed());
    ok &= writer.WriteInt("uniqueID", effect_.uniqueID);
    if (UsesChunks()) {
        void* data = nullptr;
        const VstIntPtr size = Dispatch(effect_, effGetChunk, 0, 0, &data);
        if (data && size > 0)
            ok &= size <= INT32_MAX && writer.WriteData("chunk", data, static_cast<int>(size));
    } else {
        const CVSTHostParamsAdapter& params = processor_.GetParams();
        // Only parameters at the end of the list can be unavailable.
        for (int32_t i = 0; i < params.GetCount() && params.At(i).IsAvailable(); ++i)
            ok &= writer.WriteDouble(Serialization::ItemKey("p", i).GetString(), params.Get(i).GetValue());
    }
    ok &= writer.WriteInt("programNumber", static_cast<int32_t>(Dispatch(effect_, effGetProgram)));
    return writer.WriteString("programName", CEffectText(effect_, effGetProgramName).text) && ok;
}

bool CVSTPluginAdapter::DeSerializeFrom(const IReadDataStream& reader) {
    const CStateChange change(stateLock_);
    const bool incremental = reader.IsIncremental();
    const bool hasVersion = reader.ReadInt("version", stateVersion_);
    if (!hasVersion && !incremental) stateVersion_ = 1; // an incremental stream omits an unchanged version
    bool bypassed = processor_.IsBypassed();
    const bool hasBypass = reader.ReadBool("bypassed", bypassed);
    if (hasBypass) processor_.SetBypass(bypassed);
    int32_t id = effect_.uniqueID;
    const bool hasId = reader.ReadInt("uniqueID", id);
    if (id != effect_.uniqueID) return false; // the state belongs to another plug-in

    // Choosing a program replaces the plug-in's values. So the functions that restore the values choose the
    // program, too.
    const bool hasProgramNumber = stateVersion_ >= FirstVersionWithProgramNumber;
    int32_t program = -1; // unknown, so that ChooseProgram does nothing
    if (hasProgramNumber) reader.ReadInt("programNumber", program);
    const bool hasValues = UsesChunks() ? ReadChunk(reader, program) : ReadParams(reader, program);
    Core::CCharString name;
    if (hasProgramNumber && reader.ReadString("programName", name))
        Dispatch(effect_, effSetProgramName, 0, 0, const_cast<char*>(name.GetString()));
    const bool isComplete = hasBypass && hasId && hasValues;
    return isComplete || incremental; // an incremental stream omits values that haven't changed
}

bool CVSTPluginAdapter::ReadChunk(const IReadDataStream& reader, int32_t program) {
    ChooseProgram(program);
    Serialization::CByteBlock chunk;
    const bool isStored = reader.ReadData("chunk", chunk);
    if (isStored && !chunk.empty()) {
        const bool isProgramOnly = stateVersion_ < FirstVersionWithProgramNumber;
        const auto size = static_cast<VstIntPtr>(chunk.size());
        chunk.push_back(0); // some plug-ins read the chunk as a null-terminated text
        Dispatch(effect_, effSetChunk, isProgramOnly, size, chunk.data());
    }
    // The chunk may have chosen another program. Only then is the stored one chosen again, because this may
    // replace the values from the chunk.
    if (Dispatch(effect_, effGetProgram) != program) ChooseProgram(program);
    return isStored;
}

// An incremental stream omits unchanged values, so these are remembered before the program is chosen, and set
// again afterwards. The number of available parameters may depend on the program.
bool CVSTPluginAdapter::ReadParams(const IReadDataStream& reader, int32_t program) {
    CVSTHostParamsAdapter& params = processor_.GetParams();
    std::vector<std::optional<double>> valuesToSet(static_cast<size_t>(params.GetCount()));
    bool isComplete = true;
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        std::optional<double>& valueToSet = valuesToSet[static_cast<size_t>(i)];
        double value = params.Get(i).GetValue(); // remains the same if the stream omits it
        if (reader.ReadDouble(Serialization::ItemKey("p", i).GetString(), value)) {
            valueToSet = value;
        } else if (params.At(i).IsAvailable()) {
            isComplete = false;
            if (reader.IsIncremental()) valueToSet = value;
        }
    }
    ChooseProgram(program);
    for (int32_t i = 0; i < params.GetCount(); ++i)
        if (const auto& value = valuesToSet[static_cast<size_t>(i)]) params.Get(i).SetValue(*value);
    return isComplete;
}

void CVSTPluginAdapter::ChooseProgram(int32_t program) {
    if (program >= 0 && program < effect_.numPrograms) Dispatch(effect_, effSetProgram, 0, program);
}

} // namespace Ardel::Audio::VSTHost
