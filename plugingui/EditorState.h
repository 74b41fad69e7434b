// The editor's part of the plug-in's saved state. It can be saved and loaded on any thread. The window's
// thread shows a loaded state later.
#pragma once

#include "SkinEngine/ui/SkinWindow.h"
#include "foundation/core/Lock.h"
#include "plugin/AudioPluginDefaultSettings.h"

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

    // If the skin can't be loaded and the user doesn't choose another one, a *substitute* is shown. Its
    // values are stored separately, so that those of the original skin aren't lost.
    bool HasSubstitute() const;
    // To be called before a skin is loaded. Returns the values with which this skin starts. From now on,
    // SetSkinState and GetSkinState refer to its values.
    std::shared_ptr<const AppEngine::CSkinState> BeginSkin(bool isSubstitute);
    // To be called when the original skin, or one that the user has chosen, is loaded.
    void RemoveSubstitute();
    // Has no effect while a loaded state is waiting to be shown, because that contains newer values.
    void SetSkinState(std::shared_ptr<const AppEngine::CSkinState> skin);
    std::shared_ptr<const AppEngine::CSkinState> GetSkinState() const;
    std::optional<CLoadedState> GetLoadedState() const;
    void MarkStateAsShown(const CLoadedState& loaded); // has no effect if another state has been loaded since

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    std::string GetGlobalSkinFile() const;
    void ReadSkinChoice(const Serialization::IReadDataStream& reader);

    const std::string dataFolder_;
    std::atomic<IAudioPluginDefaultSettings*> globalSettings_ = nullptr;

    mutable System::CCriticalSection lock_; // for the members below; released before other objects are called
    bool useGlobalSkin_ = true;
    std::string skinFile_;
    std::string shownSkinFile_;
    bool modified_ = false;
    std::shared_ptr<const AppEngine::CSkinState> skin_ = std::make_shared<AppEngine::CSkinState>();
    std::shared_ptr<const AppEngine::CSkinState> substitute_; // null if it has no values yet
    bool isSubstituteShown_ = false;
    std::optional<CLoadedState> loaded_;
};

} // namespace Ardel::Audio::Plugin
