// The page on which a host shows the plug-in's editor. The editor belongs to the filter; the page opens
// it in the host's window and tells the host of its changes.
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
    virtual void OnTimer() {} // for pages that have something to refresh

private:
    static LRESULT TimerWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    struct COpened {
        ComPtr<IDXCustomData> filter; // keeps the editor
        Plugin::IPluginGUI* editor = nullptr;
    };
    bool OpenEditor(const COpened& editor, HWND parent);
    bool OpenOwnEditor(HWND parent);
    void CloseEditor();
    void PlaceEditor(Plugin::IPluginGUI& editor) const;
    void ShowEditor();
    static CDXPlugPropPage* FindActive(const Plugin::IPluginGUI* editor);
    bool HasEditor() const; // no other page shows it
    void TellSite(DWORD status);
    void OnEditorChanged();
    void OnEditorNotify();

    ComPtr<IPropertyPageSite> site_;
    ComPtr<IDXCustomData> customData_; // keeps the editor
    Plugin::IPluginGUI* editor_ = nullptr;
    COpened opened_;        // until it is closed, though the page stands for another filter or none
    HWND parent_ = nullptr; // while the page is active; so are the next three
    RECT place_ = {};
    bool isVisible_ = false;
    HWND timerWindow_ = nullptr;
    HWND dummyWindow_ = nullptr; // where the editor shows its size before the host has a window for it
    bool dirty_ = false;
    bool isJustShown_ = false;
    Core::TCommand<CDXPlugPropPage> onChanged_{this, &CDXPlugPropPage::OnEditorChanged};
    Core::TCommand<CDXPlugPropPage> onNotify_{this, &CDXPlugPropPage::OnEditorNotify};
};

} // namespace Ardel::Audio::DX
