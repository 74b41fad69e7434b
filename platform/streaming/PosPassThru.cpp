/*
 * Answers a host's position requests by handing them to the pin at the other end of the filter's
 * input connection. NonDelegatingQueryInterface gives out the two seeking interfaces, and their
 * methods pass the arguments unchanged to Forward. Forward finds the connected pin, asks it for
 * the same interface and calls the same method there. Nothing is stored between calls, so an
 * answer depends on the connection at that moment.
 */
#include "platform/streaming/PosPassThru.h"

#include "platform/com/ComPtr.h"
#include "platform/streaming/Results.h"

HRESULT CPosPassThru::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IMediaSeeking::iid) return GetInterface<IMediaSeeking>(this, object);
    // IMediaPosition derives from IDispatch, so one pointer serves both requests.
    if (wanted == IMediaPosition::iid || wanted == IDispatch::iid)
        return GetInterface<IMediaPosition>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

template <class I, class... ARGS>
HRESULT CPosPassThru::Forward(HRESULT (I::*operation)(ARGS...), ARGS... args) {
    ComPtr<IPin> peer;
    // The input pin's own error code is dropped here. The host sees the same code for each failure
    // of ConnectedTo.
    if (FAILED(input_.ConnectedTo(peer.Out()))) return VFW_E_NOT_CONNECTED;
    // The peer may be connected and still not support I. This is a separate case from a missing
    // connection and gets its own result below.
    const auto target = ComPtr<I>::From(peer.Get());
    return target ? (target.Get()->*operation)(args...) : E_NOTIMPL;
}

HRESULT CPosPassThru::GetCapabilities(DWORD* capabilities) {
    return Forward(&IMediaSeeking::GetCapabilities, capabilities);
}
HRESULT CPosPassThru::CheckCapabilities(DWORD* capabilities) {
    return Forward(&IMediaSeeking::CheckCapabilities, capabilities);
}
HRESULT CPosPassThru::IsFormatSupported(const GUID* format) {
    return Forward(&IMediaSeeking::IsFormatSupported, format);
}
HRESULT CPosPassThru::QueryPreferredFormat(GUID* format) {
    return Forward(&IMediaSeeking::QueryPreferredFormat, format);
}
HRESULT CPosPassThru::GetTimeFormat(GUID* format) { return Forward(&IMediaSeeking::GetTimeFormat, format); }
HRESULT CPosPassThru::IsUsingTimeFormat(const GUID* format) {
    return Forward(&IMediaSeeking::IsUsingTimeFormat, format);
}
HRESULT CPosPassThru::SetTimeFormat(const GUID* format) {
    return Forward(&IMediaSeeking::SetTimeFormat, format);
}
HRESULT CPosPassThru::GetDuration(LONGLONG* duration) {
    return Forward(&IMediaSeeking::GetDuration, duration);
}
HRESULT CPosPassThru::GetStopPosition(LONGLONG* stop) {
    return Forward(&IMediaSeeking::GetStopPosition, stop);
}
HRESULT CPosPassThru::GetCurrentPosition(LONGLONG* current) {
    return Forward(&IMediaSeeking::GetCurrentPosition, current);
}
// Both formats have the same type, so swapping them would compile but convert in the wrong
// direction. Keep the order of the interface: target, its format, source, its format.
HRESULT CPosPassThru::ConvertTimeFormat(LONGLONG* target, const GUID* targetFormat, LONGLONG source,
                                        const GUID* sourceFormat) {
    return Forward(&IMediaSeeking::ConvertTimeFormat, target, targetFormat, source, sourceFormat);
}
// The two positions travel as pointers, so whatever the peer writes back lands directly in the
// host's variables.
HRESULT CPosPassThru::SetPositions(LONGLONG* current, DWORD currentFlags, LONGLONG* stop, DWORD stopFlags) {
    return Forward(&IMediaSeeking::SetPositions, current, currentFlags, stop, stopFlags);
}
HRESULT CPosPassThru::GetPositions(LONGLONG* current, LONGLONG* stop) {
    return Forward(&IMediaSeeking::GetPositions, current, stop);
}
HRESULT CPosPassThru::GetAvailable(LONGLONG* earliest, LONGLONG* latest) {
    return Forward(&IMediaSeeking::GetAvailable, earliest, latest);
}
HRESULT CPosPassThru::SetRate(double rate) { return Forward(&IMediaSeeking::SetRate, rate); }
HRESULT CPosPassThru::GetRate(double* rate) { return Forward(&IMediaSeeking::GetRate, rate); }
HRESULT CPosPassThru::GetPreroll(LONGLONG* preroll) { return Forward(&IMediaSeeking::GetPreroll, preroll); }

HRESULT CPosPassThru::get_Duration(REFTIME* duration) {
    return Forward(&IMediaPosition::get_Duration, duration);
}
// The position is in seconds and goes to the peer's IMediaPosition, so no conversion to the time
// format of IMediaSeeking is needed.
HRESULT CPosPassThru::put_CurrentPosition(REFTIME position) {
    return Forward(&IMediaPosition::put_CurrentPosition, position);
}
HRESULT CPosPassThru::get_CurrentPosition(REFTIME* position) {
    return Forward(&IMediaPosition::get_CurrentPosition, position);
}
HRESULT CPosPassThru::get_StopTime(REFTIME* time) { return Forward(&IMediaPosition::get_StopTime, time); }
HRESULT CPosPassThru::put_StopTime(REFTIME time) { return Forward(&IMediaPosition::put_StopTime, time); }
HRESULT CPosPassThru::get_PrerollTime(REFTIME* time) {
    return Forward(&IMediaPosition::get_PrerollTime, time);
}
HRESULT CPosPassThru::put_PrerollTime(REFTIME time) {
    return Forward(&IMediaPosition::put_PrerollTime, time);
}
HRESULT CPosPassThru::put_Rate(double rate) { return Forward(&IMediaPosition::put_Rate, rate); }
HRESULT CPosPassThru::get_Rate(double* rate) { return Forward(&IMediaPosition::get_Rate, rate); }
HRESULT CPosPassThru::CanSeekForward(LONG* can) { return Forward(&IMediaPosition::CanSeekForward, can); }
HRESULT CPosPassThru::CanSeekBackward(LONG* can) { return Forward(&IMediaPosition::CanSeekBackward, can); }
