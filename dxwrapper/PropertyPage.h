// The page in which a host shows the plug-in's editor. The editor belongs to the filter. The page opens it in
// the host's window, and notifies the host of changes.
#pragma once

#include "dxwrapper/DXCustomData.h"
#include "platform/com/ComPtr.h"
#include "platform/com/PropertyPage.h"
#include "platform/streaming/BaseObject.h"
#include "platform/window/Messages.h"

namespace Ardel::Audio::DX {

class CDXPlugPropPage : public CUnknown, public IPropertyPage {
public:
    explicit CDXPlugPropPage(IUnknown* outer);
    ~CDXPlugPropPage() override;
    DECLARE_IUNKNOWN

    HRESULT SetPageSite(IPropertyPageSite* site) override;
    HRESULT Activate(HWND parent, const RECT* place, BOOL modal) override;
    HRESULT Deactivate() override;
    HRESULT GetPageInfo(PROPPAGEINFO* info) override;
    HRESULT SetObjects(ULONG count, IUnknown** objects) override;
    HRESULT Show(UINT command) override;
    HRESULT Move(const RECT* place) override;
    HRESULT IsPageDirty() override;
    HRESULT Apply() override;
    HRESULT Help(const WCHAR*) override { return E_FAIL; }
    HRESULT TranslateAccelerator(MSG*) override { return E_NOTIMPL; }

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;
    virtual void OnTimer() {} // runs every 50 ms while the page is active

private:
    static LRESULT TimerWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    struct COpenedEditor {
        ComPtr<IDXCustomData> filter; // keeps the editor alive
        Plugin::IPluginGUI* editor = nullptr;
    };
    bool OpenEditor(const COpenedEditor& editor, HWND parent);
    bool OpenCurrentEditor(HWND parent);
    void BecomeInactive();
    void CloseEditor();
    void PlaceEditor(Plugin::IPluginGUI& editor) const;
    void ShowEditor();
    static CDXPlugPropPage* FindPageShowing(const Plugin::IPluginGUI* editor);
    bool IsOnOtherPage(const Plugin::IPluginGUI* editor) const;
    void NotifySite(DWORD status);
    void OnEditorChanged();
    void OnEditorNotify();

    ComPtr<IPropertyPageSite> site_;
    ComPtr<IDXCustomData> customData_; // keeps editor_ alive
    Plugin::IPluginGUI* editor_ = nullptr;
    COpenedEditor opened_;  // stays open even if SetObjects sets editor_ to another filter's editor or null
    HWND parent_ = nullptr; // null if the page isn't active
    RECT place_ = {};
    bool isVisible_ = false;
    HWND timerWindow_ = nullptr;
    HWND dummyWindow_ = nullptr; // the editor's parent if the host requests its size before Activate
    bool dirty_ = false;
    bool ignoresNextApply_ = false;
    Core::TCommand<CDXPlugPropPage> onChanged_{this, &CDXPlugPropPage::OnEditorChanged};
    Core::TCommand<CDXPlugPropPage> onSizeChanged_{this, &CDXPlugPropPage::OnEditorNotify};
};

} // namespace Ardel::Audio::DX
