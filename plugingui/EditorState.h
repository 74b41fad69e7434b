// The editor's part of the plug-in's stored state. Any thread saves and loads it; the window's thread
// shows what was loaded when it gets to it.
#pragma once

#include "SkinEngine/ui/SkinWindow.h"
#include "foundation/core/Lock.h"
#include "plugin/AudioPluginDefaultSettings.h"

#include <optional>

namespace Ardel::Audio::Plugin {

class CEditorState : public virtual Serialization::ISerializable {
public:
    // What the window does not show yet.
    struct CLoaded {
        std::shared_ptr<const AppEngine::CSkinState> skin;
        bool incremental = false; // what it doesn't mention keeps its value
        bool otherModified = false;
    };

    // The folder below which skins are stored by a relative path.
    explicit CEditorState(const char* dataFolder) : dataFolder_(dataFolder) {}

    void SetGlobalSettings(IAudioPluginDefaultSettings* settings);
    bool IsGlobalSkinUsed() const;
    std::string GetSkinFile() const;
    // For the window, which then shows that skin or has tried to.
    std::string TakeSkinFile();
    bool IsSkinShown() const;
    void UseGlobalSkin(); // its file is as it was when there are no global settings
    void SetSkinFile(std::string path, bool useGlobalSkin);
    bool IsModified() const;         // since the preset was loaded
    bool SetModified(bool modified); // true when that is new

    // The values of the skin that is shown. They don't replace loaded ones that aren't shown yet.
    void SetSkin(std::shared_ptr<const AppEngine::CSkinState> skin);
    std::shared_ptr<const AppEngine::CSkinState> GetSkin() const;
    std::optional<CLoaded> GetLoaded() const;
    void SetShown(const CLoaded& loaded); // unless others have been loaded meanwhile

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    std::string GetGlobalSkinFile() const;
    void ReadSkinChoice(const Serialization::IReadDataStream& reader);

    const std::string dataFolder_;
    std::atomic<IAudioPluginDefaultSettings*> globalSettings_ = nullptr;

    mutable System::CCriticalSection lock_; // of what follows; nothing foreign is called meanwhile
    bool useGlobalSkin_ = true;
    std::string skinFile_;
    std::string shownSkinFile_;
    bool modified_ = false;
    std::shared_ptr<const AppEngine::CSkinState> skin_ = std::make_shared<AppEngine::CSkinState>();
    std::optional<CLoaded> loaded_;
};

} // namespace Ardel::Audio::Plugin
