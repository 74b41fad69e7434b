#include "pluginhost/AudioPluginPropertyValue.h"

#include "foundation/serialization/MemDataObject.h"
#include "foundation/system/Folders.h"
#include "pluginhost/vst/PluginAdapter.h"

#include <algorithm>
#include <string_view>

namespace Ardel::Audio::PluginHost {

using Core::AreStringsEqual;
using Core::CCharString;
using DataModel::IConstCaptureString;
using DataModel::Objects::IDynamicPropertyValue;

// ---- any plug-in

// Where the preferences say that plug-ins are. All copies of a value read it, on whatever thread.
class CAudioPluginPropertyValue::CFolder {
public:
    explicit CFolder(std::unique_ptr<IConstCaptureString> preference) : preference_(std::move(preference)) {}

    CCharString Get() {
        const Core::CAutoLock hold(lock_);
        if (preference_) folder_ = preference_->GetValue();
        return folder_;
    }
    void Release() {
        Get();
        std::unique_ptr<IConstCaptureString> released; // waits for the preferences' thread: without the lock
        const Core::CAutoLock hold(lock_);
        released.swap(preference_);
    }
    bool IsConnected() {
        const Core::CAutoLock hold(lock_);
        return preference_ != nullptr;
    }

private:
    System::CCriticalSection lock_;
    std::unique_ptr<IConstCaptureString> preference_;
    CCharString folder_;
};

const void* CAudioPluginPropertyValue::QueryInterface(const char* interfaceId) const {
    return const_cast<CAudioPluginPropertyValue*>(this)->QueryInterface(interfaceId);
}

void* CAudioPluginPropertyValue::QueryInterface(const char* interfaceId) {
    if (AreStringsEqual(interfaceId, InterfaceId)) return this;
    if (AreStringsEqual(interfaceId, IAudioPluginPropertyValue::InterfaceId))
        return static_cast<IAudioPluginPropertyValue*>(this);
    if (AreStringsEqual(interfaceId, IAudioInit::InterfaceId)) return static_cast<IAudioInit*>(this);
    if (AreStringsEqual(interfaceId, IPreferencesConnect::InterfaceId))
        return static_cast<IPreferencesConnect*>(this);
    if (AreStringsEqual(interfaceId, Plugin::IAudioPlugin::InterfaceId)) return plugin_.get();
    return nullptr;
}

void CAudioPluginPropertyValue::Initialize(const CAudioSetup& setup) {
    const auto equals = [](const CAudioSetup& a, const CAudioSetup& b) {
        return a.sampleRate == b.sampleRate && a.maxBlockSize == b.maxBlockSize &&
               a.inputsCount == b.inputsCount && a.outputsCount == b.outputsCount;
    };
    if (setup_ && equals(*setup_, setup)) return;
    setup_ = setup;
    InitializePlugin();
}

void CAudioPluginPropertyValue::SetPlugin(std::shared_ptr<Plugin::IAudioPlugin> plugin) {
    plugin_ = std::move(plugin);
    InitializePlugin();
}

void CAudioPluginPropertyValue::InitializePlugin() {
    if (!plugin_ || !setup_) return;
    Plugin::IAudioProcessor& processor = plugin_->GetProcessor();
    const DSP::IProcessInfo& info = processor.GetProcessInfo();
    const int32_t connected = std::max(setup_->inputsCount, setup_->outputsCount);
    processor.Initialize(setup_->sampleRate,
                         {.maxBlockSize = setup_->maxBlockSize,
                          .inputsCount = std::min(info.GetInputs().GetCount(), connected),
                          .outputsCount = std::min(info.GetOutputs().GetCount(), connected)});
}

void CAudioPluginPropertyValue::Connect(Runtime::INamedObjectsFactory& preferences) {
    if (folder_ && folder_->IsConnected()) return;
    for (const char* const name : {"vst_plugins_path", "vst_plugins_path_x86"})
        if (auto preference = preferences.Create<IConstCaptureString>(name)) {
            folder_ = std::make_shared<CFolder>(std::move(preference));
            return;
        }
}

void CAudioPluginPropertyValue::Disconnect() {
    if (folder_) folder_->Release();
}

CCharString CAudioPluginPropertyValue::GetPluginsFolder() const {
    static const CCharString fallback = [] {
        CCharString folder;
        System::GetProgramFilesFolder(folder);
        folder.AppendPath("vst");
        return folder;
    }();
    CCharString folder = folder_ ? folder_->Get() : fallback;
    folder.NormalizePath();
    return folder;
}

// ---- a library of plug-ins

namespace {

// A stored path comes from a stranger: it may lead anywhere on this machine, but one that is to be
// below the plug-ins has to be there, and nothing is loaded from other machines.
bool IsInReach(const CCharString& path) {
    const std::string_view text(path.GetString());
    const auto isSeparator = [](char c) { return c == '/' || c == '\\'; };
    if (text.size() > 1 && isSeparator(text[0]) && isSeparator(text[1])) return false;
    if (path.IsAbsolutePath()) return true;
    int depth = 0;
    for (size_t at = 0; at < text.size() && depth >= 0;) {
        const size_t end = std::min(text.find_first_of("/\\", at), text.size());
        const std::string_view name = text.substr(at, end - at);
        if (name == "..")
            --depth;
        else if (!name.empty() && name != ".")
            ++depth;
        at = end + 1;
    }
    return depth >= 0;
}

void RemoveExtension(CCharString& path) {
    path.Truncate(path.GetLength() - path.DuplicateExtension().GetLength());
}

} // namespace

void* CVSTAudioPluginPropertyValue::QueryInterface(const char* interfaceId) {
    return AreStringsEqual(interfaceId, InterfaceId) ? this
                                                     : CAudioPluginPropertyValue::QueryInterface(interfaceId);
}

const void* CVSTAudioPluginPropertyValue::QueryInterface(const char* interfaceId) const {
    return AreStringsEqual(interfaceId, InterfaceId) ? this
                                                     : CAudioPluginPropertyValue::QueryInterface(interfaceId);
}

CCharString CVSTAudioPluginPropertyValue::GetName() const {
    const auto plugin = GetPlugin();
    return plugin ? CCharString(plugin->GetInfo().GetName()) : path_.DuplicateFileTitle();
}

CCharString CVSTAudioPluginPropertyValue::Resolve(CCharString path) const {
    path.MakeAbsolutePath(GetPluginsFolder().GetString());
    return path;
}

bool CVSTAudioPluginPropertyValue::Load(const char* path, int32_t pluginId) {
    path_ = path;
    pluginId_ = pluginId;
    stored_.reset();
    return LoadLibrary();
}

bool CVSTAudioPluginPropertyValue::LoadLibrary() {
    isWaiting_ = false;
    SetPlugin(nullptr);
    if (!IsInReach(path_)) return false;
    const CCharString path = GetPath();
    std::shared_ptr<VSTHost::CVSTPluginAdapter> plugin =
        VSTHost::CVSTPluginAdapter::Load(path.GetString(), pluginId_);
    if (!plugin) return false;
    path_ = path;
    pluginId_ = plugin->GetUniqueId();
    SetPlugin(std::move(plugin));
    ApplyStoredState();
    return true;
}

void CVSTAudioPluginPropertyValue::ApplyStoredState() {
    const auto state = std::exchange(stored_, nullptr);
    if (!state) return;
    Serialization::CMemDataObject data;
    state->SerializeTo(data);
    GetPlugin()->DeSerializeFrom(data);
}

void CVSTAudioPluginPropertyValue::Initialize(const CAudioSetup& setup) {
    CAudioPluginPropertyValue::Initialize(setup);
    if (isWaiting_) LoadLibrary();
}

void CVSTAudioPluginPropertyValue::ShareFrom(const CVSTAudioPluginPropertyValue& other) {
    if (!isWaiting_ || !other.GetPlugin() || pluginId_ != other.pluginId_ || !(GetPath() == other.GetPath()))
        return;
    CAudioPluginPropertyValue::operator=(other);
    path_ = other.path_;
    isWaiting_ = false;
    ApplyStoredState();
}

bool CVSTAudioPluginPropertyValue::SerializeTo(Serialization::IWriteDataStream& writer) const {
    bool ok = writer.WriteString("type", "vst");
    CCharString path(path_);
    path.MakeRelativePath(GetPluginsFolder().GetString());
    if (!path.IsAbsolutePath()) path.Replace("/", "\\");
    RemoveExtension(path);
    ok &= writer.WriteString("path", path.GetString());
    ok &= writer.WriteInt("pluginID", pluginId_);
    const auto plugin = GetPlugin();
    ok &= writer.WriteBool("savedState", plugin || stored_);
    if (plugin)
        ok &= writer.WriteObject("plugin", *plugin);
    else if (stored_)
        ok &= writer.WriteObject("plugin", *stored_);
    return ok;
}

// Whoever reads a new value drops it when that fails, so a plug-in that is missing is no failure.
bool CVSTAudioPluginPropertyValue::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool incremental = reader.IsIncremental();
    CCharString path(path_);
    int32_t pluginId = pluginId_;
    const bool hasPath = reader.ReadString("path", path);
    if (hasPath) path.Append(VSTHost::LibraryExtension);
    reader.ReadInt("pluginID", pluginId);
    if (pluginId != pluginId_ || !(Resolve(path) == GetPath())) {
        path_ = path;
        pluginId_ = pluginId;
        stored_.reset();
        SetPlugin(nullptr);
    }

    bool hasState = incremental;
    reader.ReadBool("savedState", hasState);
    const auto plugin = GetPlugin();
    if (hasState && plugin) {
        reader.ReadObject("plugin", *plugin);
    } else if (hasState) {
        const auto state = incremental && stored_ ? std::make_shared<CStoredPluginState>(*stored_)
                                                  : std::make_shared<CStoredPluginState>();
        if (reader.ReadObject("plugin", *state)) stored_ = state;
    }
    if (!plugin && !path_.IsEmpty()) {
        isWaiting_ = true;
        if (IsSetUp()) LoadLibrary();
    }
    return hasPath || incremental;
}

std::unique_ptr<IDynamicPropertyValue> CVSTAudioPluginPropertyValue::Clone() const {
    return std::make_unique<CVSTAudioPluginPropertyValue>(*this);
}

bool CVSTAudioPluginPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* const value = Runtime::Query<CVSTAudioPluginPropertyValue>(other);
    return value && pluginId_ == value->pluginId_ && GetPlugin() == value->GetPlugin() &&
           (stored_ == value->stored_ || (stored_ && value->stored_ && *stored_ == *value->stored_)) &&
           GetPath() == value->GetPath();
}

} // namespace Ardel::Audio::PluginHost

using Ardel::Audio::PluginHost::CVSTAudioPluginPropertyValue;
template struct Ardel::Runtime::TStaticFactory<CVSTAudioPluginPropertyValue,
                                               Ardel::DataModel::Objects::IDynamicPropertyValue>;
template struct Ardel::Runtime::TStaticFactory<CVSTAudioPluginPropertyValue,
                                               Ardel::Audio::PluginHost::IAudioPluginPropertyValue>;
