/*
 * Implements both seeking interfaces for a filter that leaves positions to the filter before it.
 * Their methods are single calls of Forward, which looks up the connected pin each time, queries
 * it for the interface in question and returns the result of the matching method. Only the four
 * IDispatch methods are answered here, with a refusal. The object keeps no position, rate or
 * format, so the peer's state is the only one and can't get out of step with a copy.
 */
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Filters.h"
#include "platform/streaming/Results.h"
#include "platform/streaming/Seeking.h"

// Lets hosts seek in the stream through a filter's output pin, `owner`. All calls are forwarded to the
// previous filter, which `input` is connected to. Both pins must outlive this object.
class CPosPassThru final : public CUnknown, public IMediaSeeking, public IMediaPosition {
public:
    // The owner goes to CUnknown as the outer object, so that the pin and this helper look like
    // one COM object to the host. The input pin is only remembered, not called, so it needn't be
    // connected yet.
    CPosPassThru(IUnknown* owner, IPin& input) : CUnknown(owner), input_(input) {}
    DECLARE_IUNKNOWN

    HRESULT GetCapabilities(DWORD* capabilities) override {
        return Forward(&IMediaSeeking::GetCapabilities, capabilities);
    }
    // The host passes the capabilities it wants and gets back those that exist in the same
    // variable, so the pointer itself must reach the peer, not a copy of the value.
    HRESULT CheckCapabilities(DWORD* capabilities) override {
        return Forward(&IMediaSeeking::CheckCapabilities, capabilities);
    }
    HRESULT IsFormatSupported(const GUID* format) override {
        return Forward(&IMediaSeeking::IsFormatSupported, format);
    }
    HRESULT QueryPreferredFormat(GUID* format) override {
        return Forward(&IMediaSeeking::QueryPreferredFormat, format);
    }
    HRESULT GetTimeFormat(GUID* format) override { return Forward(&IMediaSeeking::GetTimeFormat, format); }
    // The answer is in the result: S_OK means yes and S_FALSE means no. Both count as success, so
    // the peer's result must go back exactly as it is.
    HRESULT IsUsingTimeFormat(const GUID* format) override {
        return Forward(&IMediaSeeking::IsUsingTimeFormat, format);
    }
    HRESULT SetTimeFormat(const GUID* format) override {
        return Forward(&IMediaSeeking::SetTimeFormat, format);
    }
    HRESULT GetDuration(LONGLONG* duration) override {
        return Forward(&IMediaSeeking::GetDuration, duration);
    }
    HRESULT GetStopPosition(LONGLONG* stop) override {
        return Forward(&IMediaSeeking::GetStopPosition, stop);
    }
    HRESULT GetCurrentPosition(LONGLONG* current) override {
        return Forward(&IMediaSeeking::GetCurrentPosition, current);
    }
    HRESULT ConvertTimeFormat(LONGLONG* target, const GUID* targetFormat, LONGLONG source,
                              const GUID* sourceFormat) override {
        return Forward(&IMediaSeeking::ConvertTimeFormat, target, targetFormat, source, sourceFormat);
    }
    // The flags say how each position is to be understood, so they must stay paired with their
    // positions: currentFlags with current, and stopFlags with stop.
    HRESULT SetPositions(LONGLONG* current, DWORD currentFlags, LONGLONG* stop, DWORD stopFlags) override {
        return Forward(&IMediaSeeking::SetPositions, current, currentFlags, stop, stopFlags);
    }
    HRESULT GetPositions(LONGLONG* current, LONGLONG* stop) override {
        return Forward(&IMediaSeeking::GetPositions, current, stop);
    }
    HRESULT GetAvailable(LONGLONG* earliest, LONGLONG* latest) override {
        return Forward(&IMediaSeeking::GetAvailable, earliest, latest);
    }
    HRESULT SetRate(double rate) override { return Forward(&IMediaSeeking::SetRate, rate); }
    HRESULT GetRate(double* rate) override { return Forward(&IMediaSeeking::GetRate, rate); }
    HRESULT GetPreroll(LONGLONG* preroll) override { return Forward(&IMediaSeeking::GetPreroll, preroll); }

    // The IDispatch methods are refused because this object offers no type information. Hosts can
    // still call the IMediaPosition methods below directly, but not by name through Invoke.
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, DWORD, IUnknown**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(const GUID&, WCHAR**, UINT, DWORD, LONG*) override { return E_NOTIMPL; }
    HRESULT Invoke(LONG, const GUID&, DWORD, WORD, void*, void*, void*, UINT*) override { return E_NOTIMPL; }

    HRESULT get_Duration(REFTIME* duration) override {
        return Forward(&IMediaPosition::get_Duration, duration);
    }
    // Times in this group are seconds as floating-point numbers. A position of 1.5 is forwarded as
    // 1.5, while in units of 100 ns it would be 15,000,000.
    HRESULT put_CurrentPosition(REFTIME position) override {
        return Forward(&IMediaPosition::put_CurrentPosition, position);
    }
    HRESULT get_CurrentPosition(REFTIME* position) override {
        return Forward(&IMediaPosition::get_CurrentPosition, position);
    }
    HRESULT get_StopTime(REFTIME* time) override { return Forward(&IMediaPosition::get_StopTime, time); }
    HRESULT put_StopTime(REFTIME time) override { return Forward(&IMediaPosition::put_StopTime, time); }
    HRESULT get_PrerollTime(REFTIME* time) override {
        return Forward(&IMediaPosition::get_PrerollTime, time);
    }
    HRESULT put_PrerollTime(REFTIME time) override { return Forward(&IMediaPosition::put_PrerollTime, time); }
    HRESULT put_Rate(double rate) override { return Forward(&IMediaPosition::put_Rate, rate); }
    HRESULT get_Rate(double* rate) override { return Forward(&IMediaPosition::get_Rate, rate); }
    HRESULT CanSeekForward(LONG* can) override { return Forward(&IMediaPosition::CanSeekForward, can); }
    HRESULT CanSeekBackward(LONG* can) override { return Forward(&IMediaPosition::CanSeekBackward, can); }

protected:
    // Interfaces that aren't handled here are left to the base class. A new interface needs a line
    // here as well as a base class, or hosts can't get it.
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IMediaSeeking::iid) return GetInterface<IMediaSeeking>(this, object);
        if (wanted == IMediaPosition::iid || wanted == IDispatch::iid)
            return GetInterface<IMediaPosition>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }

private:
    template <class I, class... ARGS>
    HRESULT Forward(HRESULT (I::*operation)(ARGS...), ARGS... args) {
        ComPtr<IPin> peer;
        if (FAILED(input_.ConnectedTo(peer.Out()))) return VFW_E_NOT_CONNECTED;
        // The reference is kept in a local variable so that the peer's interface stays valid until
        // the forwarded call has returned.
        const auto target = ComPtr<I>::From(peer.Get());
        return target ? (target.Get()->*operation)(args...) : E_NOTIMPL;
    }

    // This is a plain reference, which doesn't count as a COM reference and so doesn't keep the
    // pin alive.
    IPin& input_;
};
