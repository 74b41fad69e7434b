// Owns everything that was created from a skin file, except the skin's window: the model, the widgets and the
// layout. Each item of a collection in the skin has such an object, too.
#pragma once

#include "SkinEngine/model/SkinModel.h"
#include "gui/layout/TableLayoutCell.h"
#include "gui/light/LightWidget.h"

#include <list>
#include <set>
#include <string>

namespace Ardel::AppEngine {

// IsCaptured returns true while the user operates any control. Overlapping edits count as one gesture.
class ISkinUI : public virtual Core::ICapture, public virtual Core::IDisconnect {
public:
    virtual void AddFontFile(const char* path) = 0; // a font that must be unloaded together with the skin
    virtual void AddWindow(std::unique_ptr<GUI::IChildCreate> window) = 0;
    virtual void AddLightWidget(std::unique_ptr<GUI::ILightWidget> widget) = 0;
    virtual void AddLayoutCell(std::unique_ptr<Layout::ILayoutCell> cell) = 0;
    virtual void AddTableRow(Layout::ITableLayoutRow* row) = 0; // Disconnect removes the row from its table
    // `disconnect` is called before the model's objects are destroyed, and must end the caller's use of them.
    virtual void AddConnection(std::function<void()> disconnect) = 0;
    virtual void AddCapture(Core::IConstCapture& capture) = 0;
    virtual void RemoveCapture(Core::IConstCapture& capture) = 0;
    virtual int GetRefreshPriority() const = 0; // 0: none, 1: normal, 2: high
    virtual void SetRefreshPriority(int priority) = 0;
    virtual ISkinModel& GetSkinModel() = 0;
    // Reports problems with items of collections, which may be created after the skin has been loaded. Each
    // message is reported once per skin.
    virtual void AddItemMessages(const CoreUtilities::CMemMessageLog& log) = 0;
};

class CGUISkinData : public ISkinUI {
public:
    CGUISkinData(System::ITimerProvider* timers, System::IThreadInvoker* invoker,
                 Core::IMessageLog* log = nullptr)
        : model_(timers, invoker, log) {}
    CGUISkinData(const CGUISkinData&) = delete;
    CGUISkinData& operator=(const CGUISkinData&) = delete;
    ~CGUISkinData() override { Clear(); }

    void AddFontFile(const char* path) override { fontFiles_.emplace_back(path); }
    void AddWindow(std::unique_ptr<GUI::IChildCreate> window) override {
        windows_.push_back(std::move(window));
    }
    void AddLightWidget(std::unique_ptr<GUI::ILightWidget> widget) override {
        lightWidgets_.push_back(std::move(widget));
    }
    void AddLayoutCell(std::unique_ptr<Layout::ILayoutCell> cell) override {
        layoutCells_.push_back(std::move(cell));
    }
    void AddTableRow(Layout::ITableLayoutRow* row) override { tableRows_.push_back(row); }
    void AddConnection(std::function<void()> disconnect) override {
        connections_.push_back(std::move(disconnect));
    }
    void AddCapture(Core::IConstCapture& capture) override;
    void RemoveCapture(Core::IConstCapture& capture) override;
    int GetRefreshPriority() const override { return refreshPriority_; }
    void SetRefreshPriority(int priority) override { refreshPriority_ = priority; }
    CSkinModel& GetSkinModel() override { return model_; }
    const CSkinModel& GetSkinModel() const { return model_; }

    void AddItemMessages(const CoreUtilities::CMemMessageLog& log) override;
    CoreUtilities::CMemMessageLog& GetItemMessages() { return itemMessages_; }
    // Returns whether the item messages contain errors. To be called when all items have been created: an
    // item may contain an object that another item was missing.
    bool CheckItemMessages();
    Core::IEventProvider& GetItemMessagesEvent() { return itemMessagesAdded_; }

    void BeginCapture() override;
    void EndCapture() override;
    bool IsCaptured() const override { return captureCount_ > 0; }
    Core::IEventProvider& GetBeginCaptureEvent() override { return begin_; }
    Core::IEventProvider& GetEndCaptureEvent() override { return end_; }

    // Removes the widgets from their parents and disconnects them from the model, but doesn't destroy them.
    void Disconnect() override;
    void Clear();
    const std::list<std::unique_ptr<GUI::IChildCreate>>& GetWindows() const { return windows_; }

private:
    void RemoveOutdatedItemMessages();

    CSkinModel model_;
    int refreshPriority_ = 0;
    std::list<std::unique_ptr<GUI::IChildCreate>> windows_;
    std::list<std::unique_ptr<GUI::ILightWidget>> lightWidgets_;
    std::list<std::unique_ptr<Layout::ILayoutCell>> layoutCells_;
    std::vector<Layout::ITableLayoutRow*> tableRows_;
    std::vector<Core::CCharString> fontFiles_;
    std::vector<Core::IConstCapture*> captures_;
    std::vector<std::function<void()>> connections_;
    CoreUtilities::CMemMessageLog itemMessages_;
    std::set<std::string> knownItemMessages_; // all that were added: each text is reported only once
    Core::CEventProvider itemMessagesAdded_;
    int captureCount_ = 0;
    Core::CEventProvider begin_;
    Core::CEventProvider end_;
    Core::TCommand<CGUISkinData> beginCommand_{this, &CGUISkinData::BeginCapture};
    Core::TCommand<CGUISkinData> endCommand_{this, &CGUISkinData::EndCapture};
};

} // namespace Ardel::AppEngine
