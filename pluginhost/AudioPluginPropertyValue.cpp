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

// ---- CAudioPluginPropertyValue

// The plug-ins folder that is set in the preferences. All copies of a value use this object, on any thread.
class CAudioPluginPropertyValue::CPluginsFolder {
public:
    explicit CPluginsFolder(std::unique_ptr<IConstCaptureString> preference)
        : preference_(std::move(preference)) {}

    CCharString Get() {
        const Core::CAutoLock hold(lock_);
        if (preference_) folder_ = preference_->GetValue();
        return folder_;
    }
    void DisconnectPreference() {
        Get(); // stores the current folder
        // Destroyed after the lock is released, since its destructor waits for the preferences' thread.
        std::unique_ptr<IConstCaptureString> released;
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
    if (AreStringsEqual(interfaceId, Plugin::IAudioPlugin::InterfaceId))
        return GetPlugin().get(); // valid while this value contains the plug-in
    return nullptr;
}

CAudioPluginPropertyValue::CContent CAudioPluginPropertyValue::GetContent() const {
    const Core::CAutoLock hold(shared_->lock);
    return shared_->content;
}

void CAudioPluginPropertyValue::SetContentOfAllCopies(CContent content) {
    const Core::CAutoLock hold(shared_->lock);
    std::swap(shared_->content, content); // the old content is destroyed after the lock is released
}

void CAudioPluginPropertyValue::SeparateFromCopies(CContent newContent) {
    shared_ = std::make_shared<CShared>();
    shared_->content = std::move(newContent);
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
    SetContentOfAllCopies(content);
    InitializePlugin(content);
}

void CAudioPluginPropertyValue::InitializePlugin(const CContent& content) {
    if (!content.plugin || !content.setup) return;
    const CAudioSetup& setup = *content.setup;
    Plugin::IAudioProcessor& processor = content.plugin->GetProcessor();
    const DSP::IProcessInfo& info = processor.GetProcessInfo();
    // The larger count limits both sides. For example, if one input and two outputs are connected, a stereo
    // plug-in still uses both of its inputs: the processor passes the only connected input to both.
    const int32_t maxChannels = std::max(setup.inputsCount, setup.outputsCount);
    processor.Initialize(setup.sampleRate,
                         {.maxBlockSize = setup.maxBlockSize,
                          .inputsCount = std::min(info.GetInputs().GetCount(), maxChannels),
                          .outputsCount = std::min(info.GetOutputs().GetCount(), maxChannels)});
}

void CAudioPluginPropertyValue::Connect(Runtime::INamedObjectsFactory& preferences) {
    CContent content = GetContent();
    if (content.folder && content.folder->IsConnected()) return;
    for (const char* const name : {"vst_plugins_path", "vst_plugins_path_x86"})
        if (auto preference = preferences.Create<IConstCaptureString>(name)) {
            content.folder = std::make_shared<CPluginsFolder>(std::move(preference));
            return SetContentOfAllCopies(std::move(content));
        }
}

void CAudioPluginPropertyValue::Disconnect() {
    if (const auto folder = GetContent().folder) folder->DisconnectPreference();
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

// ---- CVSTAudioPluginPropertyValue

namespace {

// The path may come from a preset or a song by someone else. Refuses network paths, and relative paths that
// lead out of the plug-ins folder. Absolute paths on this machine are allowed.
bool IsAllowedPath(const CCharString& path) {
    const std::string_view text(path.GetString());
    const auto isSeparator = [](char c) { return c == '/' || c == '\\'; };
    if (text.size() > 1 && isSeparator(text[0]) && isSeparator(text[1])) return false;
    if (path.IsAbsolutePath()) return true;
    int depth = 0; // below the plug-ins folder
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

// Relative paths are stored with backslashes, and all paths without the library's extension.
CCharString MakeStoredPath(CCharString path, const CCharString& pluginsFolder) {
    path.MakeRelativePath(pluginsFolder.GetString());
    if (!path.IsAbsolutePath()) path.Replace("/", "\\");
    path.Truncate(path.GetLength() - path.DuplicateExtension().GetLength());
    return path;
}

void ApplyState(const CStoredPluginState& state, Plugin::IAudioPlugin& plugin) {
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

// Returns false if the stream contains no state, or if `target` can't read it.
bool ReadState(const Serialization::IReadDataStream& reader, Serialization::IDeSerialize& target) {
    bool hasState = reader.IsIncremental(); // an incremental stream omits "savedState" if it hasn't changed
    reader.ReadBool("savedState", hasState);
    return hasState && reader.ReadObject("plugin", target);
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

bool CVSTAudioPluginPropertyValue::IsSamePlugin(const CContent& a, const CContent& b) {
    return a.pluginId == b.pluginId && GetPath(a) == GetPath(b);
}

bool CVSTAudioPluginPropertyValue::Load(const char* path, int32_t pluginId) {
    CContent content = GetContent();
    content.path = path;
    content.pluginId = pluginId;
    content.plugin.reset();
    content.storedState.reset();
    SeparateFromCopies(std::move(content));
    return LoadLibrary();
}

bool CVSTAudioPluginPropertyValue::LoadLibrary() {
    CContent content = GetContent();
    // At first, only this flag changes, so that Initialize doesn't load the library again: neither after a
    // failure, nor if the plug-in's code leads to a nested call.
    content.isLoadPending = false;
    SetContentOfAllCopies(content);
    if (!IsAllowedPath(content.path)) return false;
    content.path = GetPath(content); // makes it absolute
    std::shared_ptr<VSTHost::CVSTPluginAdapter> plugin =
        VSTHost::CVSTPluginAdapter::Load(content.path.GetString(), content.pluginId);
    if (!plugin) return false;
    content.pluginId = plugin->GetUniqueId();
    content.plugin = std::move(plugin);
    InitializePlugin(content);
    if (const auto state = std::exchange(content.storedState, nullptr)) ApplyState(*state, *content.plugin);
    // The other changes follow only now, so that other threads can't get the plug-in before its state has
    // been restored.
    SetContentOfAllCopies(std::move(content));
    return true;
}

void CVSTAudioPluginPropertyValue::Initialize(const CAudioSetup& setup) {
    CAudioPluginPropertyValue::Initialize(setup);
    if (GetContent().isLoadPending) LoadLibrary();
}

// If `other` has loaded the plug-in that this value still has to load, uses that instance instead, and
// applies this value's state to it.
void CVSTAudioPluginPropertyValue::ShareLoadedPlugin(const CVSTAudioPluginPropertyValue& other) {
    const CContent mine = GetContent();
    CContent shared = other.GetContent();
    const bool canShare = mine.isLoadPending && shared.plugin && IsSamePlugin(mine, shared);
    if (!canShare) return;
    const bool hasOtherState = mine.storedState && !(*mine.storedState == GetState(*shared.plugin));
    if (hasOtherState) ApplyState(*mine.storedState, *shared.plugin);
    SetContentOfAllCopies(std::move(shared));
}

bool CVSTAudioPluginPropertyValue::ApplyStateOfMissing(const CVSTAudioPluginPropertyValue& missing) {
    const CContent mine = GetContent(), theirs = missing.GetContent();
    const bool isMissingWithState = !theirs.plugin && theirs.storedState;
    if (!mine.plugin || !isMissingWithState || mine.pluginId != theirs.pluginId) return false;
    ApplyState(*theirs.storedState, *mine.plugin);
    return true;
}

bool CVSTAudioPluginPropertyValue::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const CContent content = GetContent();
    const CCharString path = MakeStoredPath(content.path, GetPluginsFolder(content));
    // The values of different plug-ins must not be compared for undo.
    writer.SetSubject((std::to_string(content.pluginId) + path.GetString()).c_str());
    bool ok = writer.WriteString("type", "vst");
    ok &= writer.WriteString("path", path.GetString());
    ok &= writer.WriteInt("pluginID", content.pluginId);
    ok &= writer.WriteBool("savedState", content.plugin || content.storedState);
    // An unfinished edit is left out: KeepPreviousObject copies the plug-in's state from the current snapshot
    // of the undo history. It returns false if there is none, for example when a file is written.
    if (content.isBeingEdited && writer.KeepPreviousObject("plugin")) return ok;
    if (content.plugin)
        ok &= writer.WriteObject("plugin", *content.plugin);
    else if (content.storedState)
        ok &= writer.WriteObject("plugin", *content.storedState);
    return ok;
}

// A plug-in that can't be loaded doesn't count as a failure: the caller would then discard the value, and
// with it the plug-in's state.
bool CVSTAudioPluginPropertyValue::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const CContent former = GetContent();
    CContent content = former;
    const bool hasPath = reader.ReadString("path", content.path);
    if (hasPath) content.path.Append(VSTHost::LibraryExtension); // the extension isn't stored
    reader.ReadInt("pluginID", content.pluginId);
    if (!IsSamePlugin(content, former)) {
        content.storedState.reset();
        content.plugin.reset();
    }
    if (content.plugin) {
        ReadState(reader, *content.plugin); // the copies share the plug-in, so their state changes, too
    } else {
        const auto state = std::make_shared<CStoredPluginState>();
        if (content.storedState) *state = *content.storedState; // an incremental stream only contains changes
        if (ReadState(reader, *state)) content.storedState = state; // kept until the plug-in is loaded
        content.isLoadPending = !content.path.IsEmpty();
        SeparateFromCopies(content); // the copies keep the former content
        // Without an audio setup, the plug-in is loaded later, by Initialize.
        if (content.isLoadPending && content.setup) LoadLibrary();
    }
    return hasPath || reader.IsIncremental(); // only an incremental stream may omit the path
}

std::unique_ptr<IDynamicPropertyValue> CVSTAudioPluginPropertyValue::Clone() const {
    return std::make_unique<CVSTAudioPluginPropertyValue>(*this);
}

bool CVSTAudioPluginPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* const value = Runtime::Query<CVSTAudioPluginPropertyValue>(other);
    if (!value) return false;
    const CContent mine = GetContent(), theirs = value->GetContent();
    if (mine.pluginId != theirs.pluginId || mine.plugin != theirs.plugin) return false;
    const bool hasEqualState =
        mine.storedState == theirs.storedState ||
        (mine.storedState && theirs.storedState && *mine.storedState == *theirs.storedState);
    return hasEqualState && GetPath(mine) == GetPath(theirs);
}

} // namespace Ardel::Audio::PluginHost

using Ardel::Audio::PluginHost::CVSTAudioPluginPropertyValue;
template struct Ardel::Runtime::TStaticFactory<CVSTAudioPluginPropertyValue,
                                               Ardel::DataModel::Objects::IDynamicPropertyValue>;
template struct Ardel::Runtime::TStaticFactory<CVSTAudioPluginPropertyValue,
                                               Ardel::Audio::PluginHost::IAudioPluginPropertyValue>;
