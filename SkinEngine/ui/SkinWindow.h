// The widget that shows a skin. Creating its native window loads the skin, and destroying the native window
// unloads it. The values of the skin's model are kept, and restored in the next skin.
#pragma once

#include "SkinEngine/model/SkinModelState.h"
#include "SkinEngine/ui/SkinUIFactory.h"
#include "foundation/serialization/HistoryManager.h"
#include "foundation/system/Timers.h"
#include "gui/widget/CustomWidget.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::AppEngine {

// The settings that the SKIN element of a file can change.
class ISkinWindow : public virtual GUI::ICreatableWidget {
public:
    virtual void SetAuthor(const char* author) = 0;
    virtual void SetComment(const char* comment) = 0;
    virtual void SetName(const char* name) = 0;
    virtual void SetLanguageVersion(const char* version) = 0;
    virtual void SetEngineVersion(const char* version) = 0;
    virtual void SetShowInfo(bool show) = 0; // whether the report after loading contains information messages
    virtual void SetShowWarnings(bool show) = 0;
    virtual ISkinUI* GetSkinUI() = 0;
    virtual void SetRefreshPriority(int priority) = 0;
    virtual bool IsLoaded() const = 0;
    virtual Core::IEventProvider& GetLoadedChangedEvent() = 0;
    virtual void SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) = 0;
    virtual void SetWindowOpacity(double opacity) = 0; // 0: the top-level window is almost invisible
    virtual double GetWindowOpacity() const = 0;
    virtual void SetRightClickAction(DataModel::Objects::IConstAction* action) = 0;
    // Creates an undo step for changes that were not made during one of the skin's gestures.
    virtual void StoreUndoStep() = 0;
};

// The part of a skin that is saved in songs and presets: the values of its persistent objects.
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

    // Returns the names that the skin uses, so that the application can add its objects with these names
    // before it calls OpenSkin. If the file is invalid, opens a report over `owner` and returns null.
    ISkinModelExposure* PreParseSkin(const char* path, HWND owner = nullptr);
    bool OpenSkin(GUI::IWidget* parent, const char* path, bool visible);

    Containers::INamedAttributes& GetVariables(); // every skin can use them as $name$
    // Each skin has its own factory and model. They are replaced when it is unloaded.
    CSkinUIFactory& GetFactory();
    CSkinModel& GetSkinModel();
    const char* GetAuthor() const { return author_.GetString(); }
    const char* GetComment() const { return comment_.GetString(); }
    const char* GetName() const { return name_.GetString(); }
    const char* GetLanguageVersion() const { return languageVersion_.GetString(); }
    const char* GetEngineVersion() const { return engineVersion_.GetString(); }
    void SetReportEnabled(bool enabled) { reportEnabled_ = enabled; }
    // If a skin fails to load, the report opens over `owner` instead of the skin's window. This is necessary
    // if the skin's top-level window is then destroyed.
    void SetFailureOwner(HWND owner) { failureOwner_ = owner; }
    // The application must call this before it destroys objects that it has added to skins. If a skin was
    // unloaded while it was calling the host, it may still use them.
    void DisconnectUnloadedSkins();
    void ReapplyOpacity(); // to be called when the widget has been moved to another top-level window

    Core::IEventProvider& GetOpacityChangedEvent() { return opacityChanged_; }
    Core::IEventProvider& GetModelChangedEvent() { return modelChanged_; }   // a persistent value has changed
    Core::IEventProvider& GetStateModifiedEvent() { return stateModified_; } // the user has changed something
    void SetDefaultRightClickCommand(Core::ICommand* command) { defaultRightClick_ = command; }
    // Each gesture that changes something creates an undo step in this history, which may be null.
    void SetHistoryManager(Serialization::IHistoryManager* history) { history_ = history; }
    // The application executes these commands, on any thread, when one of its own values has changed: the
    // first notifies GetModelChangedEvent, the second lets the current gesture create an undo step.
    Core::ICommand& GetModelChangedCommand() { return onModelChanged_; }
    Core::ICommand& GetStateChangedCommand() { return onStateChanged_; }
    bool IsInGesture() const { return isInGesture_; } // can be called on any thread

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    // The returned state doesn't change any more, so that other threads can read it.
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
    void StoreUndoStep() override;

    void Destroy() override;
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
    void ReleaseContent(std::shared_ptr<CContent> content);
    bool ReadSkin(CContent& content);
    bool LoadSkin();
    void StartModel();
    void StopModel();
    void UnloadSkin();
    void ReportParsing(HWND owner);
    void RestoreTopLevelWindow();
    void UpdateTopLevelWindow();
    void OnItemMessages();
    void OnItemReportDue();
    void ReportItems();
    void OnModelChanged();
    void NotifyModelChange();
    void OnStateChanged() {
        if (!isRestoringState_) stateDirty_ = true;
    }
    void OnCaptureBegin();
    void OnCaptureEnd();
    void EndGesture();

    std::shared_ptr<CContent> content_;
    std::vector<std::weak_ptr<CContent>> unloaded_; // skins that may still be in use
    std::unique_ptr<Graphics::I2DGraphics> background_;
    mutable std::shared_ptr<const CSkinState> state_; // restored when the next skin is loaded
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
    bool isOpacityUser_ = false; // the skin has set the opacity of a top-level window that was opaque
    double opacity_ = 1;
    std::atomic<bool> isInGesture_ = false;
    bool isGestureEnding_ = false;               // EndGesture has been posted
    std::atomic<bool> stateDirty_ = false;       // a value has changed since the gesture began
    std::atomic<bool> isRestoringState_ = false; // changes are then not edits by the user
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
    Command onItemReportDue_{this, &CGUISkinWindow::OnItemReportDue};
    Command onCaptureBegin_{this, &CGUISkinWindow::OnCaptureBegin};
    Command onCaptureEnd_{this, &CGUISkinWindow::OnCaptureEnd};
};

} // namespace Ardel::AppEngine
