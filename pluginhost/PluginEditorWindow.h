// The window in which a hosted plug-in shows its own editor.
#pragma once

#include "gui/window/Window.h"
#include "pluginhost/AudioPlugin.h"

#include <string>

namespace Ardel::Audio::PluginHost {

// Making the native window opens the editor, ending it closes the editor first. It follows the
// editor's size.
class CPluginEditorWindow : public GUI::CFrameWindow {
public:
    CPluginEditorWindow();
    ~CPluginEditorWindow() override;

    void SetTitlePrefix(const char* prefix);
    // Shows another editor, or none; whether there is a window now.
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
    void StopIdling();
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
