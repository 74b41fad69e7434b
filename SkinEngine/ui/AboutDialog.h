// The "About" dialog. Its content is a skin, which gets the product's name and version as variables.
#pragma once

#include "SkinEngine/ui/SkinWindow.h"
#include "foundation/description/ProductInfo.h"
#include "gui/window/Window.h"

namespace Ardel::AppEngine {

class CGUISkinAboutDialog : public GUI::CWindow, public GUI::CWidgetEventsTarget {
public:
    explicit CGUISkinAboutDialog(const char* skinFile);
    ~CGUISkinAboutDialog() override;

    void SetProductInfo(const DataModel::Objects::IConstProductInfo& info) { product_.CopyFrom(info); }
    void SetSkinVariable(const char* name, const char* value) {
        skinWindow_.GetVariables().SetAttribute(name, value);
    }
    bool CreateNativeWindow(HWND owner) override { return CreateToolFrameWindow(owner); }

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;

protected:
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }

private:
    void OnSkinSizeChanged();

    const Core::CCharString skinFile_;
    DataModel::Objects::CProductInfo product_{"", "", "", "", ""};
    Core::TCommand<CGUISkinAboutDialog> onSkinSizeChanged_{this, &CGUISkinAboutDialog::OnSkinSizeChanged};
    CGUISkinWindow skinWindow_;
};

} // namespace Ardel::AppEngine
