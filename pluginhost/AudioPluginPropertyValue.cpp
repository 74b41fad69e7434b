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
    if (AreStringsEqual(interfaceId, Plugin::IAudioPlugin::InterfaceId)) return GetPlugin().get();
    return nullptr;
}

CAudioPluginPropertyValue::CContent CAudioPluginPropertyValue::GetContent() const {
    const Core::CAutoLock hold(shared_->lock);
    return shared_->content;
}

void CAudioPluginPropertyValue::SetContent(CContent content) {
    const Core::CAutoLock hold(shared_->lock);
    std::swap(shared_->content, content); // what goes with it does so without the lock
}

void CAudioPluginPropertyValue::ReplaceContent(CContent content) {
    shared_ = std::make_shared<CShared>();
    shared_->content = std::move(content);
}

void CAudioPluginPropertyValue::SetBeingEdited(bool edited) {
    const Core::CAutoLock hold(shared_->lock);
    shared_->content.isBeingEdited = edited;
}

void CAudioPluginPropertyValue::Initialize(const CAudioSetup& setup) {
    const auto equals = [](const CAudioSetup& a, const CAudioSetup& b) {
        return a.sampleRate == b.sampleRate && a.maxBlockSize == b.maxBlockSize &&
               a.inputsCount == b.inputsCount && a.outputsCount == b.outputsCount;
    };
    CContent content = GetContent();
    if (content.setup && equals(*content.setup, setup)) return;
    content.setup = setup;
    SetContent(content);
    InitializePlugin(content);
}

void CAudioPluginPropertyValue::InitializePlugin(const CContent& content) {
    if (!content.plugin || !content.setup) return;
    const CAudioSetup& setup = *content.setup;
    Plugin::IAudioProcessor& processor = content.plugin->GetProcessor();
    const DSP::IProcessInfo& info = processor.GetProcessInfo();
    const int32_t connected = std::max(setup.inputsCount, setup.outputsCount);
    processor.Initialize(setup.sampleRate,
                         {.maxBlockSize = setup.maxBlockSize,
                          .inputsCount = std::min(info.GetInputs().GetCount(), connected),
                          .outputsCount = std::min(info.GetOutputs().GetCount(), connected)});
}

void CAudioPluginPropertyValue::Connect(Runtime::INamedObjectsFactory& preferences) {
    CContent content = GetContent();
    if (content.folder && content.folder->IsConnected()) return;
    for (const char* const name : {"vst_plugins_path", "vst_plugins_path_x86"})
        if (auto preference = preferences.Create<IConstCaptureString>(name)) {
            content.folder = std::make_shared<CFolder>(std::move(preference));
            return SetContent(std::move(content));
        }
}

void CAudioPluginPropertyValue::Disconnect() {
    if (const auto folder = GetContent().folder) folder->Release();
}

CCharString CAudioPluginPropertyValue::GetPluginsFolder(const CContent& content) {
    static const CCharString fallback = [] {
        CCharString folder;
        System::GetProgramFilesFolder(folder);
        folder.AppendPath("vst");
        return folder;
    }();
    CCharString folder = content.folder ? content.folder->Get() : fallback;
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

void Apply(const CStoredPluginState& state, Plugin::IAudioPlugin& plugin) {
    Serialization::CMemDataObject data;
    state.SerializeTo(data);
    plugin.DeSerializeFrom(data);
}

CStoredPluginState GetState(const Plugin::IAudioPlugin& plugin) {
    Serialization::CMemDataObject data;
    plugin.SerializeTo(data);
    CStoredPluginState state;
    state.DeSerializeFrom(data);
    return state;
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
    const CContent content = GetContent();
    return content.plugin ? CCharString(content.plugin->GetInfo().GetName())
                          : content.path.DuplicateFileTitle();
}

CCharString CVSTAudioPluginPropertyValue::GetPath(const CContent& content) {
    CCharString path = content.path;
    path.MakeAbsolutePath(GetPluginsFolder(content).GetString());
    return path;
}

bool CVSTAudioPluginPropertyValue::Load(const char* path, int32_t pluginId) {
    CContent content = GetContent();
    content.path = path;
    content.pluginId = pluginId;
    content.plugin.reset();
    content.stored.reset();
    ReplaceContent(std::move(content));
    return LoadLibrary();
}

// Others see the plug-in when it has its state.
bool CVSTAudioPluginPropertyValue::LoadLibrary() {
    CContent content = GetContent();
    content.isWaiting = false;
    SetContent(content);
    if (!IsInReach(content.path)) return false;
    content.path = GetPath(content);
    std::shared_ptr<VSTHost::CVSTPluginAdapter> plugin =
        VSTHost::CVSTPluginAdapter::Load(content.path.GetString(), content.pluginId);
    if (!plugin) return false;
    content.pluginId = plugin->GetUniqueId();
    content.plugin = std::move(plugin);
    InitializePlugin(content);
    if (const auto stored = std::exchange(content.stored, nullptr)) Apply(*stored, *content.plugin);
    SetContent(std::move(content));
    return true;
}

void CVSTAudioPluginPropertyValue::Initialize(const CAudioSetup& setup) {
    CAudioPluginPropertyValue::Initialize(setup);
    if (GetContent().isWaiting) LoadLibrary();
}

// A plug-in that has the state already is left alone.
void CVSTAudioPluginPropertyValue::ShareFrom(const CVSTAudioPluginPropertyValue& other) {
    const CContent mine = GetContent();
    CContent shared = other.GetContent();
    if (!mine.isWaiting || !shared.plugin || mine.pluginId != shared.pluginId ||
        !(GetPath(mine) == GetPath(shared)))
        return;
    if (mine.stored && !(*mine.stored == GetState(*shared.plugin))) Apply(*mine.stored, *shared.plugin);
    SetContent(std::move(shared));
}

bool CVSTAudioPluginPropertyValue::TakeSettingsFrom(const CVSTAudioPluginPropertyValue& missing) {
    const CContent mine = GetContent(), theirs = missing.GetContent();
    if (!mine.plugin || theirs.plugin || !theirs.stored || mine.pluginId != theirs.pluginId) return false;
    Apply(*theirs.stored, *mine.plugin);
    return true;
}

bool CVSTAudioPluginPropertyValue::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const CContent content = GetContent();
    CCharString path(content.path);
    path.MakeRelativePath(GetPluginsFolder(content).GetString());
    if (!path.IsAbsolutePath()) path.Replace("/", "\\");
    RemoveExtension(path);
    writer.SetSubject((std::to_string(content.pluginId) + path.GetString()).c_str());
    bool ok = writer.WriteString("type", "vst");
    ok &= writer.WriteString("path", path.GetString());
    ok &= writer.WriteInt("pluginID", content.pluginId);
    ok &= writer.WriteBool("savedState", content.plugin || content.stored);
    if (content.isBeingEdited && writer.KeepObject("plugin")) return ok;
    if (content.plugin)
        ok &= writer.WriteObject("plugin", *content.plugin);
    else if (content.stored)
        ok &= writer.WriteObject("plugin", *content.stored);
    return ok;
}

// Whoever reads a new value drops it when that fails, so a plug-in that is missing is no failure.
bool CVSTAudioPluginPropertyValue::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool incremental = reader.IsIncremental();
    const CContent former = GetContent();
    CContent content = former;
    const bool hasPath = reader.ReadString("path", content.path);
    if (hasPath) content.path.Append(VSTHost::LibraryExtension);
    reader.ReadInt("pluginID", content.pluginId);
    if (content.pluginId != former.pluginId || !(GetPath(content) == GetPath(former))) {
        content.stored.reset();
        content.plugin.reset();
    }

    bool hasState = incremental;
    reader.ReadBool("savedState", hasState);
    if (content.plugin) {
        if (hasState) reader.ReadObject("plugin", *content.plugin);
        return hasPath || incremental;
    }
    if (hasState) {
        const auto state = incremental && content.stored
                               ? std::make_shared<CStoredPluginState>(*content.stored)
                               : std::make_shared<CStoredPluginState>();
        if (reader.ReadObject("plugin", *state)) content.stored = state;
    }
    content.isWaiting = !content.path.IsEmpty();
    ReplaceContent(content);
    if (content.isWaiting && content.setup) LoadLibrary();
    return hasPath || incremental;
}

std::unique_ptr<IDynamicPropertyValue> CVSTAudioPluginPropertyValue::Clone() const {
    return std::make_unique<CVSTAudioPluginPropertyValue>(*this);
}

bool CVSTAudioPluginPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* const value = Runtime::Query<CVSTAudioPluginPropertyValue>(other);
    if (!value) return false;
    const CContent mine = GetContent(), theirs = value->GetContent();
    return mine.pluginId == theirs.pluginId && mine.plugin == theirs.plugin &&
           (mine.stored == theirs.stored ||
            (mine.stored && theirs.stored && *mine.stored == *theirs.stored)) &&
           GetPath(mine) == GetPath(theirs);
}

} // namespace Ardel::Audio::PluginHost

using Ardel::Audio::PluginHost::CVSTAudioPluginPropertyValue;
template struct Ardel::Runtime::TStaticFactory<CVSTAudioPluginPropertyValue,
                                               Ardel::DataModel::Objects::IDynamicPropertyValue>;
template struct Ardel::Runtime::TStaticFactory<CVSTAudioPluginPropertyValue,
                                               Ardel::Audio::PluginHost::IAudioPluginPropertyValue>;
