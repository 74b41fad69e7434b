#include "SkinEngine/ui/AboutDialog.h"

#include "datamodel/Action.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::AppEngine {

CGUISkinAboutDialog::CGUISkinAboutDialog(const char* skinFile)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()), skinFile_(skinFile) {
    skinWindow_.GetSizeChangedEvent().AddListener(onSkinSizeChanged_);
    SetCloseOnEscape(true);
}

CGUISkinAboutDialog::~CGUISkinAboutDialog() {
    Destroy();
    skinWindow_.GetSizeChangedEvent().RemoveListener(&onSkinSizeChanged_);
}

bool CGUISkinAboutDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    CWidgetEventsTarget::OnCreate(event);
    SetTitle((std::string("About ") + product_.GetName()).c_str());
    GUI::PreventResizing(GetHandle());
    GUI::IWidget* const content = GetContent();
    if (!content) return false;

    const auto setVariable = [this](const char* name, const char* text) {
        SetSkinVariable(name, text ? text : "");
    };
    setVariable("SOFTWARE_NAME", product_.GetName());
    setVariable("SOFTWARE_VERSION", product_.GetVersion());
    setVariable("SOFTWARE_COPYRIGHT", product_.GetCopyright());
    setVariable("SOFTWARE_COMMENT", product_.GetDescription());

    // The dialog is destroyed asynchronously, because its skin is still running the action.
    auto* const close = new System::TAsyncCommand<GUI::ISystemObject>(&GetThreadInvoker(), this,
                                                                      &GUI::ISystemObject::Destroy);
    constexpr bool ownedByAction = true;
    skinWindow_.GetSkinModel().AddAction("CloseWindow", new DataModel::Objects::CAction(close, ownedByAction),
                                         OwnedByModel);
    skinWindow_.SetFailureOwner(GUI::Win32Window::GetOwner(GetHandle()));
    constexpr bool visible = true;
    return skinWindow_.OpenSkin(content, skinFile_.GetString(), visible);
}

void CGUISkinAboutDialog::OnSkinSizeChanged() {
    if (GUI::IWidget* const content = GetContent()) content->SetSize(skinWindow_.GetSize());
}

} // namespace Ardel::AppEngine
