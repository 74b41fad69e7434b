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

// A library with its effect, until somebody takes both over.
class CLibrary {
public:
    explicit CLibrary(const char* path) {
        // A mere name would stand for a library of the system.
        const Core::CCharString file = System::FindPath(path);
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

    // Null for a plug-in that can't be called.
    AEffect* CreateEffect() {
        try {
            if (entry_) effect_ = entry_(HostCallback);
        } catch (...) { // here, while the library that made it is still loaded
        }
        return effect_ && effect_->dispatcher ? effect_ : nullptr;
    }
    void* Release() {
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

int32_t GetProductCode(AEffect& effect) {
    if (effect.flags & effFlagsIsSynth) return 7;
    switch (Dispatch(effect, effGetPlugCategory)) {
    case kPlugCategUnknown:
        return 9;
    case kPlugCategEffect:
        return 2;
    case kPlugCategSynth:
        return 7;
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
    constexpr size_t mostPlugins = 4096;
    CLibrary library(path);
    AEffect* const effect = library.CreateEffect();
    if (!effect) return {};
    if (Dispatch(*effect, effGetPlugCategory) != kPlugCategShell) {
        Dispatch(*effect, effOpen);
        return {{0, GetFileTitle(path)}};
    }
    std::vector<CShellPlugin> plugins;
    while (plugins.size() < mostPlugins) {
        CEffectText name;
        const auto id = static_cast<int32_t>(Dispatch(*effect, effShellGetNextPlugin, 0, 0, name.text));
        if (id == 0) break;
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

class CVSTPluginAdapter::CHomeThread {
public:
    CHomeThread() = default;
    CHomeThread(const CHomeThread&) = delete;
    CHomeThread& operator=(const CHomeThread&) = delete;
    ~CHomeThread() { DestroyWindow(window_); }
    GUI::CWin32ThreadInvokerBase& GetInvoker() { return invoker_; }
    bool IsThis() const { return GetWindowThreadProcessId(window_, nullptr) == GetCurrentThreadId(); }

private:
    const HWND window_ = CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    GUI::CWin32ThreadInvoker invoker_{window_};
};

// Whoever stores a state or a step back may be the last to have the plug-in. The command is there for what it
// holds, also when nobody runs it any more.
void CVSTPluginAdapter::End(CVSTPluginAdapter* plugin) {
    std::shared_ptr<CVSTPluginAdapter> last(plugin);
    if (!plugin->home_ || plugin->home_->IsThis()) return;
    GUI::CWin32ThreadInvokerBase& invoker = plugin->home_->GetInvoker();
    invoker.Post(
        new Core::CFunctionCommand([last = std::move(last), inUse = std::make_shared<CBaseObject>()] {}),
        true);
}

std::shared_ptr<CVSTPluginAdapter> CVSTPluginAdapter::Load(const char* path, int32_t shellId) {
    CLibrary library(path);
    AEffect* effect;
    {
        const CShellChoice choice(shellId);
        effect = library.CreateEffect();
    }
    if (!effect || !IsUsable(*effect)) return nullptr;
    Dispatch(*effect, effOpen);
    void* const module = library.Release();
    const std::shared_ptr<CVSTPluginAdapter> plugin(
        new CVSTPluginAdapter(*effect, module, GetFileTitle(path).GetString()), &End);
    if (plugin->editor_) plugin->editor_->SetPlugin(plugin);
    return plugin;
}

CVSTPluginAdapter::CVSTPluginAdapter(AEffect& effect, void* library, const char* name)
    : home_(GUI::IsWindowThread() ? std::make_unique<CHomeThread>() : nullptr), library_(library),
      effect_(effect), processor_(effect, HostCallback) {
    ReadInfo(name);
    if (effect_.flags & effFlagsHasEditor) editor_ = std::make_unique<CVSTEditorAdapter>(effect_);
    for (int32_t i = 0; i < effect_.numPrograms; ++i)
        presets_.presets.emplace_back(effect_, stateLock_, i);
    AdoptedEffects::Add(effect_, *this);
}

// The plug-in may call until it is closed: all that it reaches stays until then.
CVSTPluginAdapter::~CVSTPluginAdapter() {
    const platform::ForeignCall call;
    if (editor_) editor_->Close();
    processor_.Suspend();
    AdoptedEffects::Remove(effect_);
    Dispatch(effect_, effClose);
    // Toolkits such as GTK register types with the process that lead there for good.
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
        for (int32_t i = 0; i < params.GetCount() && params.At(i).IsThere(); ++i)
            ok &= writer.WriteDouble(Serialization::ItemKey("p", i).GetString(), params.Get(i).GetValue());
    }
    ok &= writer.WriteInt("programNumber", static_cast<int32_t>(Dispatch(effect_, effGetProgram)));
    return writer.WriteString("programName", CEffectText(effect_, effGetProgramName).text) && ok;
}

bool CVSTPluginAdapter::DeSerializeFrom(const IReadDataStream& reader) {
    const CStateChange change(stateLock_);
    const bool incremental = reader.IsIncremental();
    if (!reader.ReadInt("version", stateVersion_) && !incremental) stateVersion_ = 1;
    bool bypassed = processor_.IsBypassed();
    bool ok = reader.ReadBool("bypassed", bypassed);
    if (ok) processor_.SetBypass(bypassed);
    int32_t id = effect_.uniqueID;
    ok &= reader.ReadInt("uniqueID", id);
    if (id != effect_.uniqueID) return false;

    // Choosing the program first leaves the values that follow as they were stored. A chunk may choose
    // another one.
    int32_t program = -1;
    if (stateVersion_ > 1) reader.ReadInt("programNumber", program);
    if (UsesChunks()) {
        ChooseProgram(program);
        ok &= ReadChunk(reader);
        if (Dispatch(effect_, effGetProgram) != program) ChooseProgram(program);
    } else {
        ok &= ReadParams(reader, program);
    }
    Core::CCharString name;
    if (stateVersion_ > 1 && reader.ReadString("programName", name))
        Dispatch(effect_, effSetProgramName, 0, 0, const_cast<char*>(name.GetString()));
    return ok || incremental;
}

bool CVSTPluginAdapter::ReadChunk(const IReadDataStream& reader) {
    Serialization::CByteBlock chunk;
    if (!reader.ReadData("chunk", chunk)) return false;
    if (chunk.empty()) return true;
    const int32_t isProgramOnly = stateVersion_ < 2;
    const auto size = static_cast<VstIntPtr>(chunk.size());
    chunk.push_back(0); // some take it for a text
    Dispatch(effect_, effSetChunk, isProgramOnly, size, chunk.data());
    return true;
}

// A difference leaves out the values that have not changed, which the program would replace. The program
// may have more parameters than the one before.
bool CVSTPluginAdapter::ReadParams(const IReadDataStream& reader, int32_t program) {
    CVSTHostParamsAdapter& params = processor_.GetParams();
    std::vector<std::optional<double>> values(static_cast<size_t>(params.GetCount()));
    bool ok = true;
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        double value = params.Get(i).GetValue();
        const bool isStored = reader.ReadDouble(Serialization::ItemKey("p", i).GetString(), value);
        const bool isThere = params.At(i).IsThere();
        if (isStored || (isThere && reader.IsIncremental())) values[static_cast<size_t>(i)] = value;
        ok &= isStored || !isThere;
    }
    ChooseProgram(program);
    for (int32_t i = 0; i < params.GetCount(); ++i)
        if (const auto& value = values[static_cast<size_t>(i)]) params.Get(i).SetValue(*value);
    return ok;
}

void CVSTPluginAdapter::ChooseProgram(int32_t program) {
    if (program >= 0 && program < effect_.numPrograms) Dispatch(effect_, effSetProgram, 0, program);
}

} // namespace Ardel::Audio::VSTHost
