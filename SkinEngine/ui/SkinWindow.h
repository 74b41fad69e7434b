// The widget in which a skin is shown. Making its native window reads the skin, ending that unloads
// it; the values of the skin's model stay for the next one.
#pragma once

#include "SkinEngine/model/SkinModelState.h"
#include "SkinEngine/ui/SkinUIFactory.h"
#include "foundation/serialization/HistoryManager.h"
#include "foundation/system/Timers.h"
#include "gui/widget/CustomWidget.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::AppEngine {

// What the root element of a skin sets up.
class ISkinWindow : public virtual GUI::ICreatableWidget {
public:
    virtual void SetAuthor(const char* author) = 0;
    virtual void SetComment(const char* comment) = 0;
    virtual void SetName(const char* name) = 0;
    virtual void SetLanguageVersion(const char* version) = 0;
    virtual void SetEngineVersion(const char* version) = 0;
    virtual void SetShowInfo(bool show) = 0; // in the report after loading
    virtual void SetShowWarnings(bool show) = 0;
    virtual ISkinUI* GetSkinUI() = 0;
    virtual void SetRefreshPriority(int priority) = 0;
    virtual bool IsLoaded() const = 0;
    virtual Core::IEventProvider& GetLoadedChangedEvent() = 0;
    virtual void SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) = 0;
    virtual void SetWindowOpacity(double opacity) = 0; // of the top-level window; never quite invisible
    virtual double GetWindowOpacity() const = 0;
    virtual void SetRightClickAction(DataModel::Objects::IConstAction* action) = 0;
    // The end of a gesture that was none of the skin's own: all that has changed is a step of the history.
    virtual void StoreStep() = 0;
};

// What a host keeps of a skin.
struct CSkinState : public virtual Serialization::ISerializable {
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    CSkinModel::CState values;
};

class CGUISkinWindow : public GUI::CCustomWidget,
                       public virtual ISkinWindow,
                       public virtual Serialization::ISerializable,
                       public GUI::CWidgetEventsTarget,
                       public GUI::CMouseTarget {
public:
    CGUISkinWindow();
    ~CGUISkinWindow() override;

    // Null when the file can't be read. The application adds what the skin uses of its own objects
    // before it opens it. Until there is a window, another one owns the report.
    ISkinModelExposure* PreParseSkin(const char* path, HWND owner = nullptr);
    bool OpenSkin(GUI::IWidget* parent, const char* path, bool visible);

    Containers::INamedAttributes& GetVariables(); // what every skin can use as $name$
    // Another skin may have others.
    CSkinUIFactory& GetFactory();
    CSkinModel& GetSkinModel();
    const char* GetAuthor() const { return author_.GetString(); }
    const char* GetComment() const { return comment_.GetString(); }
    const char* GetName() const { return name_.GetString(); }
    const char* GetLanguageVersion() const { return languageVersion_.GetString(); }
    const char* GetEngineVersion() const { return engineVersion_.GetString(); }
    void SetReportEnabled(bool enabled) { reportEnabled_ = enabled; }
    // Where the top-level window goes with a skin that fails, another one has to own the report.
    void SetFailureOwner(HWND owner) { failureOwner_ = owner; }
    // Before objects go that the application has added to skins.
    void DisconnectLeftSkins();
    void ReapplyOpacity(); // in another top-level window

    Core::IEventProvider& GetOpacityChangedEvent() { return opacityChanged_; }
    Core::IEventProvider& GetModelChangedEvent() { return modelChanged_; }   // a stored value is another one
    Core::IEventProvider& GetStateModifiedEvent() { return stateModified_; } // by a gesture of the user
    void SetDefaultRightClickCommand(Core::ICommand* command) { defaultRightClick_ = command; }
    // Each gesture that changes something becomes a step of this history; may be null.
    void SetHistoryManager(Serialization::IHistoryManager* history) { history_ = history; }
    // For changes of values that are the application's own but belong to the skin's gestures. May
    // be executed on any thread.
    Core::ICommand& GetModelChangedCommand() { return onModelChanged_; }
    bool IsHeld() const { return isHeld_; } // in a gesture; for any thread
    Core::ICommand& GetStateChangedCommand() { return onStateChanged_; }

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    // A state that was handed out doesn't change any more: other threads may read it.
    std::shared_ptr<const CSkinState> GetState() const;
    void SetState(std::shared_ptr<const CSkinState> state, bool incremental);

    // ISkinWindow
    void SetAuthor(const char* author) override { author_ = author; }
    void SetComment(const char* comment) override { comment_ = comment; }
    void SetName(const char* name) override { name_ = name; }
    void SetLanguageVersion(const char* version) override { languageVersion_ = version; }
    void SetEngineVersion(const char* version) override { engineVersion_ = version; }
    void SetShowInfo(bool show) override { showInfo_ = show; }
    void SetShowWarnings(bool show) override { showWarnings_ = show; }
    ISkinUI* GetSkinUI() override;
    void SetRefreshPriority(int priority) override;
    bool IsLoaded() const override { return loaded_; }
    Core::IEventProvider& GetLoadedChangedEvent() override { return loadedChanged_; }
    void SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) override;
    void SetWindowOpacity(double opacity) override;
    double GetWindowOpacity() const override;
    void SetRightClickAction(DataModel::Objects::IConstAction* action) override { rightClick_ = action; }
    void StoreStep() override;

    void SetSize(const Core::C2DSize& size) override { CCustomWidget::SetSize(GUI::LimitToScreen(size)); }
    Graphics::I2DGraphics* GetGraphics() override { return background_.get(); }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    GUI::IMouseTarget* GetMouseTarget() override { return this; }
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void OnLeftClick(const GUI::IMouseEvent& event) override;
    void OnRightClick(const GUI::IMouseEvent& event) override;

private:
    struct CContent;
    void CreateContent(std::shared_ptr<CoreUtilities::CMemMessageLog> log);
    void LeaveContent(std::shared_ptr<CContent> content);
    bool LoadSkin();
    void StopModel();
    void UnloadSkin();
    void ReportParsing(HWND owner);
    void FollowTopLevel();
    void OnItemMessages();
    void ReportItems();
    void OnModelChanged();
    void TellModelChange();
    void OnStateChanged() {
        if (!isShowingState_) stateDirty_ = true;
    }
    void OnCaptureBegin();
    void OnCaptureEnd();

    std::shared_ptr<CContent> content_;
    std::vector<std::weak_ptr<CContent>> left_; // still connected
    std::unique_ptr<Graphics::I2DGraphics> background_;
    mutable std::shared_ptr<const CSkinState> state_; // of the skin before, or the one to come
    Core::CCharString author_;
    Core::CCharString name_;
    Core::CCharString comment_;
    Core::CCharString languageVersion_;
    Core::CCharString engineVersion_;
    Core::CCharString skinFile_;
    bool showWarnings_ = true;
    bool showInfo_ = false;
    bool reportEnabled_ = true;
    HWND failureOwner_ = nullptr;
    bool reportingItems_ = false;
    bool loaded_ = false;
    HWND topLevel_ = nullptr; // the window whose opacity the skin sets
    bool topLevelWasLayered_ = false;
    double opacity_ = 1;
    std::atomic<bool> isHeld_ = false;
    std::atomic<bool> stateDirty_ = false;     // since the gesture began
    std::atomic<bool> isShowingState_ = false; // a stored one: what changes with it is nobody's gesture
    std::atomic<bool> modelChangePosted_ = false;
    DataModel::Objects::IConstAction* rightClick_ = nullptr;
    Core::ICommand* defaultRightClick_ = nullptr;
    Serialization::IHistoryManager* history_ = nullptr;

    Core::CEventProvider loadedChanged_;
    Core::CEventProvider modelChanged_;
    Core::CEventProvider opacityChanged_;
    Core::CEventProvider stateModified_;
    using Command = Core::TCommand<CGUISkinWindow>;
    Command onModelChanged_{this, &CGUISkinWindow::OnModelChanged};
    Command onStateChanged_{this, &CGUISkinWindow::OnStateChanged};
    Command onItemMessages_{this, &CGUISkinWindow::OnItemMessages};
    Command onCaptureBegin_{this, &CGUISkinWindow::OnCaptureBegin};
    Command onCaptureEnd_{this, &CGUISkinWindow::OnCaptureEnd};
};

} // namespace Ardel::AppEngine
