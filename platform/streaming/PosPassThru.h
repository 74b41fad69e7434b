#pragma once

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Filters.h"
#include "platform/streaming/Seeking.h"

// Lets hosts seek in the stream through a filter's output pin, `owner`. All calls are forwarded to the
// previous filter, which `input` is connected to. Both pins must outlive this object.
class CPosPassThru final : public CUnknown, public IMediaSeeking, public IMediaPosition {
public:
    CPosPassThru(IUnknown* owner, IPin& input) : CUnknown(owner), input_(input) {}
    DECLARE_IUNKNOWN

    HRESULT GetCapabilities(DWORD* capabilities) override;
    HRESULT CheckCapabilities(DWORD* capabilities) override;
    HRESULT IsFormatSupported(const GUID* format) override;
    HRESULT QueryPreferredFormat(GUID* format) override;
    HRESULT GetTimeFormat(GUID* format) override;
    HRESULT IsUsingTimeFormat(const GUID* format) override;
    HRESULT SetTimeFormat(const GUID* format) override;
    HRESULT GetDuration(LONGLONG* duration) override;
    HRESULT GetStopPosition(LONGLONG* stop) override;
    HRESULT GetCurrentPosition(LONGLONG* current) override;
    HRESULT ConvertTimeFormat(LONGLONG* target, const GUID* targetFormat, LONGLONG source,
                              const GUID* sourceFormat) override;
    HRESULT SetPositions(LONGLONG* current, DWORD currentFlags, LONGLONG* stop, DWORD stopFlags) override;
    HRESULT GetPositions(LONGLONG* current, LONGLONG* stop) override;
    HRESULT GetAvailable(LONGLONG* earliest, LONGLONG* latest) override;
    HRESULT SetRate(double rate) override;
    HRESULT GetRate(double* rate) override;
    HRESULT GetPreroll(LONGLONG* preroll) override;

    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, DWORD, IUnknown**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(const GUID&, WCHAR**, UINT, DWORD, LONG*) override { return E_NOTIMPL; }
    HRESULT Invoke(LONG, const GUID&, DWORD, WORD, void*, void*, void*, UINT*) override { return E_NOTIMPL; }

    HRESULT get_Duration(REFTIME* duration) override;
    HRESULT put_CurrentPosition(REFTIME position) override;
    HRESULT get_CurrentPosition(REFTIME* position) override;
    HRESULT get_StopTime(REFTIME* time) override;
    HRESULT put_StopTime(REFTIME time) override;
    HRESULT get_PrerollTime(REFTIME* time) override;
    HRESULT put_PrerollTime(REFTIME time) override;
    HRESULT put_Rate(double rate) override;
    HRESULT get_Rate(double* rate) override;
    HRESULT CanSeekForward(LONG* can) override;
    HRESULT CanSeekBackward(LONG* can) override;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;

private:
    template <class I, class... ARGS>
    HRESULT Forward(HRESULT (I::*operation)(ARGS...), ARGS... args);

    IPin& input_;
};
