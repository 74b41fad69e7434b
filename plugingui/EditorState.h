// The editor's part of the plug-in's saved state. It can be saved and loaded on any thread. The window's
// thread shows a loaded state later.
#pragma once

#include "SkinEngine/ui/SkinWindow.h"
#include "foundation/core/Lock.h"
#include "plugin/AudioPluginDefaultSettings.h"

#include <functional>
#include <optional>

namespace Ardel::Audio::Plugin {

class CEditorState : public virtual Serialization::ISerializable {
public:
    // A loaded state that the window doesn't show yet.
    struct CLoadedState {
        std::shared_ptr<const AppEngine::CSkinState> skin;
        bool isIncremental = false;      // values that the state doesn't contain stay unchanged
        bool hasModifiedChanged = false; // loading the state has changed the result of IsModified
    };

    // Paths of skins in `dataFolder` are saved as relative paths.
    explicit CEditorState(const char* dataFolder) : dataFolder_(dataFolder) {}

    void SetGlobalSettings(IAudioPluginDefaultSettings* settings);
    bool IsGlobalSkinUsed() const;
    std::string GetSkinFile() const;
    // Returns the skin file, which the caller then loads. From now on, IsSkinShown is true until another file
    // is set, even if loading the skin fails.
    std::string MarkSkinAsShown();
    bool IsSkinShown() const;
    void UseGlobalSkin(); // without global settings, the file stays the same
    void SetSkinFile(std::string path, bool useGlobalSkin);
    bool IsModified() const; // whether the user has changed something since the preset was loaded or saved
    bool SetModified(bool modified); // returns whether the value has changed

    // Has no effect while a loaded state is waiting to be shown, because that contains newer values.
    void SetSkinState(std::shared_ptr<const AppEngine::CSkinState> skin);
    std::shared_ptr<const AppEngine::CSkinState> GetSkinState() const;

    // Returns true if the values belong to another skin than this one.
    bool IsSubstitute(const std::string& file) const;
    // If a skin can't be loaded, a substitute is shown. The values of the first skin are then *kept*: they
    // are saved with the song, and used when this skin is loaded again, even from another folder.
    void KeepValues(); // has no effect if they are already kept
    // The values with which this skin starts: the kept ones, or else those of the skin that was shown last.
    std::shared_ptr<const AppEngine::CSkinState> GetValuesFor(const std::string& file) const;
    // Both delete kept values: the first one only those of this skin, which has just started with `shown`.
    void OnSkinShown(const std::string& file, std::shared_ptr<const AppEngine::CSkinState> shown);
    void OnSkinChosen(); // to be called when the user has chosen or edited another skin, and it is shown
    bool IsMovedSkin(const std::string& file, const std::string& missing) const; // compares the files' names
    bool IsFactoryDefault(const std::string& file) const;

    std::optional<CLoadedState> GetLoadedState() const;
    void MarkStateAsShown(const CLoadedState& loaded); // has no effect if another state has been loaded since

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    struct CValues { // everything that is saved
        bool useGlobalSkin = true;
        std::string skinFile;
        bool modified = false;
        std::shared_ptr<const AppEngine::CSkinState> skin = std::make_shared<AppEngine::CSkinState>();
        std::string keptSkinFile; // remains when OnSkinChosen has deleted the values
        std::shared_ptr<const AppEngine::CSkinState> keptSkin = std::make_shared<AppEngine::CSkinState>();
    };

    std::string GetGlobalSkinFile() const;
    std::string GetOriginalSkinFile() const;
    bool IsKeptSkin(const std::string& file) const;
    CValues GetValues() const;
    void Change(const std::function<void(CValues&)>& change); // calls `change` under the lock
    // Without the key, the path remains the same.
    void ReadPath(const Serialization::IReadDataStream& reader, const char* key, std::string& path) const;
    void ReadSkinFile(const Serialization::IReadDataStream& reader, CValues& values) const;
    CValues ReadValues(const Serialization::IReadDataStream& reader) const;

    const std::string dataFolder_;
    std::atomic<IAudioPluginDefaultSettings*> globalSettings_ = nullptr;

    mutable System::CCriticalSection lock_; // for the members below; released before other objects are called
    CValues values_;
    std::string shownSkinFile_;
    std::optional<CLoadedState> loaded_; // its `skin` is the same as that of `values_`
};

} // namespace Ardel::Audio::Plugin
