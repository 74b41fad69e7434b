#include "plugingui/EditorState.h"

#include "foundation/serialization/MemDataObject.h"
#include "plugin/DataFolders.h"

namespace Ardel::Audio::Plugin {

using AppEngine::CSkinState;
using Core::CAutoLock;
using Serialization::IReadDataStream;

namespace {

std::shared_ptr<CSkinState> CopyState(const CSkinState& state) {
    Serialization::CMemDataObject stored;
    state.SerializeTo(stored);
    auto copy = std::make_shared<CSkinState>();
    copy->DeSerializeFrom(stored);
    return copy;
}

// An incremental stream omits unchanged values, so these are taken from `current`.
std::shared_ptr<const CSkinState> ReadSkin(const IReadDataStream& reader, const char* key,
                                           const CSkinState& current) {
    const auto skin = reader.IsIncremental() ? CopyState(current) : std::make_shared<CSkinState>();
    reader.ReadObject(key, *skin);
    return skin;
}

} // namespace

void CEditorState::SetGlobalSettings(IAudioPluginDefaultSettings* settings) {
    globalSettings_ = settings;
    if (IsGlobalSkinUsed()) UseGlobalSkin();
}

std::string CEditorState::GetGlobalSkinFile() const {
    const IAudioPluginDefaultSettings* const settings = globalSettings_;
    return settings ? settings->GetSkinFile().GetString() : GetSkinFile();
}

bool CEditorState::IsGlobalSkinUsed() const {
    const CAutoLock hold(lock_);
    return values_.useGlobalSkin;
}

std::string CEditorState::GetSkinFile() const {
    const CAutoLock hold(lock_);
    return values_.skinFile;
}

std::string CEditorState::MarkSkinAsShown() {
    const CAutoLock hold(lock_);
    return shownSkinFile_ = values_.skinFile;
}

bool CEditorState::IsSkinShown() const {
    const CAutoLock hold(lock_);
    return values_.skinFile == shownSkinFile_;
}

void CEditorState::UseGlobalSkin() { SetSkinFile(GetGlobalSkinFile(), true); }

void CEditorState::SetSkinFile(std::string path, bool useGlobalSkin) {
    const CAutoLock hold(lock_);
    values_.skinFile = std::move(path);
    values_.useGlobalSkin = useGlobalSkin;
}

bool CEditorState::IsModified() const {
    const CAutoLock hold(lock_);
    return values_.modified;
}

bool CEditorState::SetModified(bool modified) {
    const CAutoLock hold(lock_);
    return std::exchange(values_.modified, modified) != modified;
}

CEditorState::CValues CEditorState::GetValues() const {
    const CAutoLock hold(lock_);
    return values_;
}

void CEditorState::Change(const std::function<void(CValues&)>& change) {
    // Declared before `hold`, so that the old values are destroyed after unlocking: destroying them may
    // destroy a hosted plug-in.
    std::optional<CValues> previous;
    const CAutoLock hold(lock_);
    previous = values_;
    change(values_);
}

void CEditorState::SetSkinState(std::shared_ptr<const CSkinState> skin) {
    Change([&](CValues& values) {
        if (!loaded_) values.skin = skin;
    });
}

std::shared_ptr<const CSkinState> CEditorState::GetSkinState() const {
    const CAutoLock hold(lock_);
    return values_.skin;
}

// Returns the skin to which the values belong. This is another one than GetSkinFile returns if the global
// skin was replaced because it couldn't be loaded.
std::string CEditorState::GetOriginalSkinFile() const {
    const IAudioPluginDefaultSettings* const settings = globalSettings_;
    const bool isGlobal = settings && IsGlobalSkinUsed();
    const std::string replaced = isGlobal ? settings->GetReplacedSkinFile().GetString() : "";
    return replaced.empty() ? GetSkinFile() : replaced;
}

bool CEditorState::IsSubstitute(const std::string& file) const { return file != GetOriginalSkinFile(); }

void CEditorState::KeepValues() {
    const std::string file = GetOriginalSkinFile();
    Change([&](CValues& values) {
        if (values.keptSkinFile == file) return;
        values.keptSkinFile = file;
        values.keptSkin = values.skin;
    });
}

bool CEditorState::IsFactoryDefault(const std::string& file) const {
    const IAudioPluginDefaultSettings* const settings = globalSettings_;
    return settings && settings->GetDefaultSkinFile() == file.c_str();
}

// The factory default is never a skin that was moved: many skins begin as a copy of it, and still have its
// name.
bool CEditorState::IsMovedSkin(const std::string& file, const std::string& missing) const {
    const auto getName = [](const std::string& path) {
        return Core::CCharString(path.c_str()).DuplicateFileName();
    };
    return !IsFactoryDefault(file) && getName(file) == getName(missing);
}

bool CEditorState::IsKeptSkin(const std::string& file) const {
    const std::string kept = GetValues().keptSkinFile;
    return file == kept || IsMovedSkin(file, kept);
}

std::shared_ptr<const CSkinState> CEditorState::GetValuesFor(const std::string& file) const {
    const bool isKeptSkin = IsKeptSkin(file);
    const CValues values = GetValues();
    return isKeptSkin && !values.keptSkin->values.IsEmpty() ? values.keptSkin : values.skin;
}

void CEditorState::OnSkinShown(const std::string& file, std::shared_ptr<const CSkinState> shown) {
    if (!IsKeptSkin(file)) return;
    Change([&](CValues& values) {
        if (loaded_) return; // the loaded state contains newer values
        const bool hasStartedWithKeptValues = shown == values.keptSkin;
        if (hasStartedWithKeptValues) values.skin = shown; // these are the current values from now on
        values.keptSkin = std::make_shared<const CSkinState>();
        values.keptSkinFile.clear();
    });
}

// The name of the file remains, so that KeepValues has no effect. Otherwise, each time the substitute of a
// global skin is opened, its values would be kept for that skin, and later come back in place of newer ones.
void CEditorState::OnSkinChosen() {
    Change([&](CValues& values) {
        if (!loaded_) values.keptSkin = std::make_shared<const CSkinState>();
    });
}

std::optional<CEditorState::CLoadedState> CEditorState::GetLoadedState() const {
    const CAutoLock hold(lock_);
    return loaded_;
}

void CEditorState::MarkStateAsShown(const CLoadedState& loaded) {
    const CAutoLock hold(lock_);
    if (loaded_ && loaded_->skin == loaded.skin) loaded_.reset();
}

bool CEditorState::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const CValues values = GetValues();
    bool ok = writer.WriteInt("version", 1);
    ok &= writer.WriteBool("useDefault", values.useGlobalSkin);
    if (!values.useGlobalSkin) {
        const auto path = ToStoredPath(values.skinFile.c_str(), dataFolder_.c_str());
        ok &= writer.WriteString("skinFile", path.GetString());
    }
    ok &= writer.WriteBool("changedSincePresetLoaded", values.modified);
    ok &= writer.WriteObject("skin", *values.skin);
    // Written even if it is empty: otherwise, Undo couldn't remove it.
    const auto keptPath = ToStoredPath(values.keptSkinFile.c_str(), dataFolder_.c_str());
    ok &= writer.WriteString("keptSkinFile", keptPath.GetString());
    if (!values.keptSkinFile.empty()) ok &= writer.WriteObject("keptSkin", *values.keptSkin);
    return ok;
}

void CEditorState::ReadPath(const IReadDataStream& reader, const char* key, std::string& path) const {
    Core::CCharString stored;
    if (reader.ReadString(key, stored))
        path = FindStoredPath(stored.GetString(), dataFolder_.c_str()).GetString();
}

void CEditorState::ReadSkinFile(const IReadDataStream& reader, CValues& values) const {
    // If "useDefault" is missing, useGlobalSkin keeps its current value.
    const bool hasChoice = reader.ReadBool("useDefault", values.useGlobalSkin);
    // An incremental state omits "useDefault" if it hasn't changed. If it is missing in any other state, the
    // skin file in that state is ignored.
    const bool mayUseStoredFile = hasChoice || reader.IsIncremental();
    if (values.useGlobalSkin)
        values.skinFile = GetGlobalSkinFile();
    else if (mayUseStoredFile)
        ReadPath(reader, "skinFile", values.skinFile);
}

CEditorState::CValues CEditorState::ReadValues(const IReadDataStream& reader) const {
    const bool isIncremental = reader.IsIncremental();
    CValues values = GetValues(); // flags and a skin file that the stream lacks remain the same
    ReadSkinFile(reader, values);

    // In states of version 0, the flag is ignored. Incremental states omit the version if it is unchanged.
    int32_t version = 0;
    reader.ReadInt("version", version);
    if (version > 0 || isIncremental) reader.ReadBool("changedSincePresetLoaded", values.modified);

    values.skin = ReadSkin(reader, "skin", *values.skin);
    values.keptSkin = ReadSkin(reader, "keptSkin", *values.keptSkin);
    if (!isIncremental) values.keptSkinFile.clear(); // a complete state may contain no kept skin
    ReadPath(reader, "keptSkinFile", values.keptSkinFile);
    return values;
}

bool CEditorState::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const CValues read = ReadValues(reader);
    const bool isIncremental = reader.IsIncremental();
    Change([&](CValues& values) {
        CLoadedState loaded{.skin = read.skin,
                            .isIncremental = isIncremental,
                            .hasModifiedChanged = read.modified != values.modified};
        if (loaded_) { // the window hasn't shown the previous state yet, and will show both together
            loaded.isIncremental &= loaded_->isIncremental; // if either is complete, both together are, too
            loaded.hasModifiedChanged |= loaded_->hasModifiedChanged;
        }
        values = read;
        loaded_ = loaded;
    });
    return true;
}

} // namespace Ardel::Audio::Plugin
