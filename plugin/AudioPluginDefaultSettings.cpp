/*
 * Holds the global skin, MIDI controller settings and output refresh rate in memory and exchanges
 * them with an XML file. Load and Save pass an XML object through DeSerializeFrom and SerializeTo.
 * Values that are read go through the same internal setters as direct changes, so listeners learn
 * of both. Initialize must come before Load, because it creates the controller settings that a
 * stream then updates. The skin paths and each of the two controller lists have their own lock,
 * while the rate is atomic.
 */
#include "plugin/AudioPluginDefaultSettings.h"

#include "foundation/serialization/Lists.h"
#include "foundation/serialization/XmlDataObject.h"
#include "plugin/DataFolders.h"

#include <algorithm>
#include <cmath>

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;
using Core::CCharString;

namespace {

constexpr const char* ItemName = "item";
constexpr int GlobalSettingsVersion = 3;
constexpr int FirstVersionWithRefreshRate = 3;

} // namespace

// Fills the ranges first, because AssignDefaults handles no more settings than there are ranges.
// Doesn't notify listeners.
void CAudioPluginDefaultSettings::CSharedCCSettings::Initialize(const IParamInfos& infos) {
    // AssignDefaults takes this lock again on the same thread, so the lock must be recursive.
    // DeSerializeFrom relies on this too when it calls Set.
    const CAutoLock hold(lock);
    paramRanges.clear();
    for (int i = 0; i < infos.GetCount(); ++i)
        paramRanges.push_back({infos.Get(i).GetMin(), infos.Get(i).GetMax()});
    settings.store.SetCount(infos.GetCount(), true);
    AssignDefaults(settings);
}

// Assigns the controllers of one MIDI channel after the other.
void CAudioPluginDefaultSettings::CSharedCCSettings::AssignDefaults(IMIDICCSettings& destination) const {
    constexpr int controllersPerChannel = 128;
    constexpr int channels = 16;
    const CAutoLock hold(lock);
    // The caller's list may be longer or shorter than the list of parameters. Surplus settings
    // keep their values.
    const int count = std::min(destination.GetCount(), static_cast<int>(paramRanges.size()));
    // If there are enough controller numbers to give each input its own, the channel doesn't matter.
    const bool usesAnyChannel = isInput && count <= controllersPerChannel;
    const int first = isInput ? 0 : 1; // the first output leaves out controller 0, Bank Select
    for (int i = 0; i < count; ++i) {
        IMIDICCSetting& setting = destination.Get(i);
        // Counted across all channels: for example, 128 is number 0 of channel 2.
        const int controller = first + i;
        // For example, controller 300 is number 44 of channel 3, as 300 / 128 = 2 and 300 % 128 =
        // 44. Controller 2048 gives 16 % 16 = 0 and so returns to channel 1, where assignments
        // begin to repeat.
        const int channel = 1 + controller / controllersPerChannel % channels; // channel 1 follows the last
        // With 128 inputs, each one accepts any channel. With 129, all of them get a fixed
        // channel, even the first 128. Outputs have a fixed channel in any case.
        setting.SetChannel(usesAnyChannel ? AnyMIDIChannel : channel);
        setting.SetNumber(controller % controllersPerChannel);
        setting.SetMIDIEnabled(false);
        setting.SetAutomationEnabled(isInput);
        setting.SetMin(paramRanges[static_cast<size_t>(i)].min);
        setting.SetMax(paramRanges[static_cast<size_t>(i)].max);
    }
}

// Notifies listeners even if the new values equal the old ones. DeSerializeFrom therefore compares
// them before it calls this.
void CAudioPluginDefaultSettings::CSharedCCSettings::Set(const IConstMIDICCSettings& source) {
    const CAutoLock hold(lock);
    CopyMIDICCSettings(source, settings);
    changed.Notify();
}

void CAudioPluginDefaultSettings::CSharedCCSettings::Get(IMIDICCSettings& destination) const {
    const CAutoLock hold(lock);
    CopyMIDICCSettings(settings, destination);
}

bool CAudioPluginDefaultSettings::CSharedCCSettings::SerializeTo(Serialization::IWriteDataStream& writer,
                                                                 const char* key) const {
    const CAutoLock hold(lock);
    return Serialization::SerializeStdContainer(writer, key, settings.store, ItemName);
}

bool CAudioPluginDefaultSettings::CSharedCCSettings::DeSerializeFrom(
    const Serialization::IReadDataStream& reader, const char* key) {
    // Held from the copy to the final Set. Otherwise, a change by another thread in between would
    // be overwritten with the older copy.
    const CAutoLock hold(lock);
    TMIDICCSettings<CMIDICCSetting> stored; // starts as a copy: settings that the stream lacks don't change
    stored.store = settings.store;
    Serialization::TVectorDeSerializer list(stored.store, ItemName);
    const bool ok = reader.ReadObject(key, list);
    bool hasChanged = false;
    for (int i = 0; i < stored.GetCount(); ++i)
        hasChanged = hasChanged || !stored.At(i).IsEqual(settings.At(i));
    // Doesn't depend on `ok`: values that were read take effect even if ReadObject reports a
    // failure.
    if (hasChanged) Set(stored); // notifies listeners
    return ok;
}

// Keeps a reference to dataPath, which must outlive this object. The default skin applies until a
// file is loaded or a skin is set.
CAudioPluginDefaultSettings::CAudioPluginDefaultSettings(const IAudioPluginDataPath& dataPath)
    : dataPath_(dataPath), dataFolder_(GetDllDataFolder()), skinFile_(dataPath.GetDefaultSkinPath()) {}

void CAudioPluginDefaultSettings::Initialize(const IParamInfos& inputs, const IParamInfos& outputs) {
    inputs_.Initialize(inputs);
    outputs_.Initialize(outputs);
    // Takes over the default rate without notifying, so SetDefaultOutputRefreshRate must be called
    // earlier to have an effect here.
    outputRefreshRate_ = defaultOutputRefreshRate_.load();
}

void CAudioPluginDefaultSettings::Load() {
    const char* const path = dataPath_.GetGlobalSettingsFilePath();
    if (!*path || hasUnsavedChanges_) return;
    Serialization::CXmlDataObject file("GlobalSettings");
    // If the file can't be loaded, for example because none exists yet, the current settings stay
    // in force.
    if (file.LoadFile(path)) DeSerializeFrom(file);
}

bool CAudioPluginDefaultSettings::Save() {
    const char* const path = dataPath_.GetGlobalSettingsFilePath();
    Serialization::CXmlDataObject file("GlobalSettings");
    SerializeTo(file);
    const bool saved = *path && file.SaveFile(path);
    // An unknown path counts as a failure as well. From then on, Load does nothing until a later
    // Save succeeds.
    hasUnsavedChanges_ = !saved;
    return saved;
}

void CAudioPluginDefaultSettings::SetSkinFile(const char* path) { SetSkinFiles(path, ""); }

void CAudioPluginDefaultSettings::ReplaceSkin() {
    // The temporary string from GetSkinFile exists until SetSkinFiles returns, so the pointer to
    // its text stays valid during the call.
    SetSkinFiles(dataPath_.GetDefaultSkinPath(), GetSkinFile().GetString());
}

void CAudioPluginDefaultSettings::SetSkinFiles(const char* path, const char* replacedPath) {
    if (!*path) path = dataPath_.GetDefaultSkinPath();
    {
        const CAutoLock hold(skinFileLock_);
        // Changes even if the skin remains the same: the user may choose the default skin after it has
        // replaced another one.
        replacedSkinFile_ = replacedPath;
        // A change of the replaced path alone triggers no event. For example, after ReplaceSkin,
        // SetSkinFile("") clears the replaced path, but the skin is still the default one.
        if (skinFile_ == path) return;
        skinFile_ = path;
    }
    // Runs after the lock is released, so that listeners can read the skin without this thread
    // holding the lock.
    skinFileChanged_.Notify();
}

void CAudioPluginDefaultSettings::SetInputCCSettings(const IConstMIDICCSettings& settings) {
    inputs_.Set(settings);
}
void CAudioPluginDefaultSettings::SetOutputCCSettings(const IConstMIDICCSettings& settings) {
    outputs_.Set(settings);
}

void CAudioPluginDefaultSettings::SetOutputRefreshRate(double rateHz) {
    // The exchange reads the old rate and stores the new one in a single step. If two threads set
    // the same new rate at once, only one of them notifies.
    if (outputRefreshRate_.exchange(rateHz) != rateHz) outputRefreshRateChanged_.Notify();
}

CCharString CAudioPluginDefaultSettings::GetSkinFile() const {
    // The lock protects the copying of the string. The caller gets its own copy, which later
    // changes don't affect.
    const CAutoLock hold(skinFileLock_);
    return skinFile_;
}

CCharString CAudioPluginDefaultSettings::GetReplacedSkinFile() const {
    const CAutoLock hold(skinFileLock_);
    return replacedSkinFile_;
}

void CAudioPluginDefaultSettings::GetInputCCSettings(IMIDICCSettings& settings) const {
    inputs_.Get(settings);
}
void CAudioPluginDefaultSettings::GetOutputCCSettings(IMIDICCSettings& settings) const {
    outputs_.Get(settings);
}

void CAudioPluginDefaultSettings::AssignDefaultInputCCSettings(IMIDICCSettings& settings) const {
    inputs_.AssignDefaults(settings);
}
void CAudioPluginDefaultSettings::AssignDefaultOutputCCSettings(IMIDICCSettings& settings) const {
    outputs_.AssignDefaults(settings);
}

bool CAudioPluginDefaultSettings::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const CCharString skinFile = ToStoredPath(GetSkinFile().GetString(), dataFolder_.GetString());
    bool ok = writer.WriteInt("version", GlobalSettingsVersion);
    // Unlike &&, &= still evaluates the right side after a failure, so the remaining values are
    // written anyway.
    ok &= writer.WriteString("skinFile", skinFile.GetString());
    const CCharString replaced = ToStoredPath(GetReplacedSkinFile().GetString(), dataFolder_.GetString());
    if (*replaced.GetString()) ok &= writer.WriteString("replacedSkinFile", replaced.GetString());
    ok &= inputs_.SerializeTo(writer, "inputCCSettings");
    ok &= outputs_.SerializeTo(writer, "outputCCSettings");
    ok &= writer.WriteDouble("outputRefreshRate", outputRefreshRate_);
    return ok;
}

// Returns whether the stream contains a skin. Otherwise, both paths remain the same.
bool CAudioPluginDefaultSettings::ReadSkinFiles(const Serialization::IReadDataStream& reader) {
    CCharString skinFile;
    CCharString replacedSkinFile;
    if (!reader.ReadString("skinFile", skinFile)) return false;
    // The result is ignored, because SerializeTo leaves out this value if it is empty. The string
    // then stays empty, and SetSkinFiles clears any earlier replaced path.
    reader.ReadString("replacedSkinFile", replacedSkinFile);
    SetSkinFiles(FindStoredPath(skinFile.GetString(), dataFolder_.GetString()).GetString(),
                 FindStoredPath(replacedSkinFile.GetString(), dataFolder_.GetString()).GetString());
    return true;
}

// Returns whether the stream contains the rate.
bool CAudioPluginDefaultSettings::ReadOutputRefreshRate(const Serialization::IReadDataStream& reader) {
    double rateHz = outputRefreshRate_; // remains the same if the stream lacks it
    const bool isStored = reader.ReadDouble("outputRefreshRate", rateHz);
    // Zero is allowed. A negative, infinite or NaN rate gives way to the default: with a default
    // of 50, a stored -5 becomes 50.
    const bool isValid = std::isfinite(rateHz) && rateHz >= 0;
    SetOutputRefreshRate(isValid ? rateHz : defaultOutputRefreshRate_.load());
    return isStored;
}

bool CAudioPluginDefaultSettings::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    int32_t version = 0;
    bool isComplete = reader.ReadInt("version", version);
    // Here too, &= makes sure that each part is read even if an earlier one is missing.
    isComplete &= ReadSkinFiles(reader);
    isComplete &= inputs_.DeSerializeFrom(reader, "inputCCSettings");
    isComplete &= outputs_.DeSerializeFrom(reader, "outputCCSettings");
    // An incremental stream may omit the version, so a version of 0 doesn't mean that it is old. A
    // full stream of version 2 gets the default rate and can still be complete, whereas one of
    // version 3 without a rate keeps the current rate and is incomplete.
    const bool mayContainRate = reader.IsIncremental() || version >= FirstVersionWithRefreshRate;
    if (mayContainRate)
        isComplete &= ReadOutputRefreshRate(reader);
    else
        SetOutputRefreshRate(defaultOutputRefreshRate_);
    return isComplete || reader.IsIncremental(); // an incremental stream omits values that haven't changed
}

} // namespace Ardel::Audio::Plugin
