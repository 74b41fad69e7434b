// For positions in a stream, IMediaSeeking supports several time formats, and IMediaPosition only seconds.
#pragma once

#include "platform/streaming/Samples.h"

// Positions are LONGLONG numbers whose unit is the current time format, so the same number means
// something else after SetTimeFormat. With units of 100 ns, 2 seconds are 20,000,000.
struct IMediaSeeking : IUnknown {
    static constexpr GUID iid = ToGuid("36B73880-C2C8-11CF-8B46-00805F6CEF60");
    virtual HRESULT GetCapabilities(DWORD* capabilities) = 0;
    // The variable is input and output: it holds the wanted flags before the call and the
    // available ones among them afterwards.
    virtual HRESULT CheckCapabilities(DWORD* capabilities) = 0;
    virtual HRESULT IsFormatSupported(const GUID* format) = 0;
    virtual HRESULT QueryPreferredFormat(GUID* format) = 0;
    virtual HRESULT GetTimeFormat(GUID* format) = 0;
    // S_FALSE means no and is a success code, so SUCCEEDED can't be used to read the answer.
    virtual HRESULT IsUsingTimeFormat(const GUID* format) = 0;
    virtual HRESULT SetTimeFormat(const GUID* format) = 0;
    virtual HRESULT GetDuration(LONGLONG* duration) = 0;
    virtual HRESULT GetStopPosition(LONGLONG* stop) = 0;
    virtual HRESULT GetCurrentPosition(LONGLONG* current) = 0;
    virtual HRESULT ConvertTimeFormat(LONGLONG* target, const GUID* targetFormat, LONGLONG source,
                                      const GUID* sourceFormat) = 0;
    // Each position has its own flags, so a host can change one and leave the other alone.
    virtual HRESULT SetPositions(LONGLONG* current, DWORD currentFlags, LONGLONG* stop, DWORD stopFlags) = 0;
    virtual HRESULT GetPositions(LONGLONG* current, LONGLONG* stop) = 0;
    virtual HRESULT GetAvailable(LONGLONG* earliest, LONGLONG* latest) = 0;
    virtual HRESULT SetRate(double rate) = 0;
    virtual HRESULT GetRate(double* rate) = 0;
    virtual HRESULT GetPreroll(LONGLONG* preroll) = 0;
};

// IMediaPosition inherits from this interface, so these four methods must come before its own in
// the table of virtual functions, even for an implementation that refuses them all.
struct IDispatch : IUnknown {
    static constexpr GUID iid = ToGuid("00020400-0000-0000-C000-000000000046");
    virtual HRESULT GetTypeInfoCount(UINT* count) = 0;
    virtual HRESULT GetTypeInfo(UINT index, DWORD locale, IUnknown** info) = 0;
    virtual HRESULT GetIDsOfNames(const GUID& reserved, WCHAR** names, UINT count, DWORD locale,
                                  LONG* ids) = 0;
    virtual HRESULT Invoke(LONG id, const GUID& reserved, DWORD locale, WORD flags, void* arguments,
                           void* result, void* exception, UINT* badArgument) = 0;
};

using REFTIME = double; // seconds

// The unit is fixed, so unlike IMediaSeeking this interface needs no methods for choosing or
// converting formats.
struct IMediaPosition : IDispatch {
    static constexpr GUID iid = ToGuid("56A868B2-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT get_Duration(REFTIME* duration) = 0;
    virtual HRESULT put_CurrentPosition(REFTIME position) = 0;
    virtual HRESULT get_CurrentPosition(REFTIME* position) = 0;
    virtual HRESULT get_StopTime(REFTIME* time) = 0;
    virtual HRESULT put_StopTime(REFTIME time) = 0;
    virtual HRESULT get_PrerollTime(REFTIME* time) = 0;
    virtual HRESULT put_PrerollTime(REFTIME time) = 0;
    virtual HRESULT put_Rate(double rate) = 0;
    virtual HRESULT get_Rate(double* rate) = 0;
    // The answer is an Automation boolean, in which true is -1. Test it for being nonzero instead
    // of comparing it with 1.
    virtual HRESULT CanSeekForward(LONG* can) = 0;
    virtual HRESULT CanSeekBackward(LONG* can) = 0;
};
