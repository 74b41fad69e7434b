// The window in which a hosted plug-in shows its own editor.
#pragma once

#include "gui/window/Window.h"
#include "pluginhost/AudioPlugin.h"

#include <string>

namespace Ardel::Audio::PluginHost {

// The editor is open as long as the native window exists. The window adapts its size to the editor's.
class CPluginEditorWindow : public GUI::CFrameWindow {
public:
    CPluginEditorWindow();
    ~CPluginEditorWindow() override;

    void SetTitlePrefix(const char* prefix);
    // Closes the current editor and its native window. If `editor` isn't null, creates a new window for it.
    // Returns whether there is a native window now.
    bool Attach(Plugin::IPluginEditor* editor, const DataModel::Objects::IConstProductInfo* info, HWND owner);
    void Destroy() override;

protected:
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return &events_; }

private:
    class CWindowEvents : public GUI::CWidgetEventsTarget {
    public:
        CWindowEvents(CPluginEditorWindow& window, GUI::IWidgetEventsTarget* native)
            : CWidgetEventsTarget(native), window_(window) {}
        bool OnCreate(const GUI::IWindowCreateEvent& event) override;
        void OnDestroy(const GUI::IEvent& event) override;

    private:
        CPluginEditorWindow& window_;
    };

    void Detach();
    void RemoveIdleTimer();
    void OnIdle();
    void OnEditorResized();
    void UpdateTitle() { SetTitle((prefix_ + name_).c_str()); }

    Plugin::IPluginEditor* editor_ = nullptr;
    std::string prefix_;
    std::string name_;
    Core::TCommand<CPluginEditorWindow> onIdle_{this, &CPluginEditorWindow::OnIdle};
    Core::TCommand<CPluginEditorWindow> onEditorResized_{this, &CPluginEditorWindow::OnEditorResized};
    CWindowEvents events_;
};

} // namespace Ardel::Audio::PluginHost
