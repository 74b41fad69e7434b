// Interfaces for host automation. Our plug-ins use values from 0 to 1 for all parameters. The host can set a
// value, or an envelope: a curve that the value follows during playback.
#pragma once

#include "platform/streaming/Samples.h"

using MP_DATA = float;

enum MP_TYPE : int32_t { MPT_INT, MPT_FLOAT, MPT_BOOL, MPT_ENUM };

// A combination of the curves that a parameter supports.
using MP_CAPS = DWORD;
constexpr MP_CAPS MP_CAPS_CURVE_JUMP = 1;
constexpr MP_CAPS MP_CAPS_CURVE_LINEAR = 2;
constexpr MP_CAPS MP_CAPS_CURVE_SQUARE = 4;
constexpr MP_CAPS MP_CAPS_CURVE_INVSQUARE = 8;
constexpr MP_CAPS MP_CAPS_CURVE_SINE = 16;

enum MP_CURVE_TYPE : int32_t {
    MP_CURVE_JUMP = 1,
    MP_CURVE_LINEAR = 2,
    MP_CURVE_SQUARE = 4,
    MP_CURVE_INVSQUARE = 8,
    MP_CURVE_SINE = 16
};

struct MP_PARAMINFO {
    MP_TYPE mpType;
    MP_CAPS mopCaps;
    MP_DATA mpdMinValue;
    MP_DATA mpdMaxValue;
    MP_DATA mpdNeutralValue;
    WCHAR szUnitText[32];
    WCHAR szLabel[32];
};
static_assert(sizeof(MP_PARAMINFO) == 148);

struct MP_ENVELOPE_SEGMENT {
    REFERENCE_TIME rtStart;
    REFERENCE_TIME rtEnd;
    MP_DATA valStart;
    MP_DATA valEnd;
    MP_CURVE_TYPE iCurve;
    DWORD flags;
};
static_assert(sizeof(MP_ENVELOPE_SEGMENT) == 32);

constexpr GUID GUID_TIME_REFERENCE = ToGuid("93AD712B-DAA0-4FFE-BC81-B0CE500FCDD9");
constexpr DWORD DWORD_ALLPARAMS = 0xFFFFFFFF; // used instead of an index, means all parameters

struct IMediaParamInfo : IUnknown {
    static constexpr GUID iid = ToGuid("6D6CBB60-A223-44AA-842F-A2F06750BE6D");
    virtual HRESULT GetParamCount(DWORD* count) = 0;
    virtual HRESULT GetParamInfo(DWORD index, MP_PARAMINFO* info) = 0;
    // Returns zero-terminated texts, followed by another zero. The caller frees them with CoTaskMemFree.
    virtual HRESULT GetParamText(DWORD index, WCHAR** text) = 0;
    virtual HRESULT GetNumTimeFormats(DWORD* count) = 0;
    virtual HRESULT GetSupportedFormat(DWORD index, GUID* format) = 0;
    virtual HRESULT GetCurrentTimeFormat(GUID* format, DWORD* timeData) = 0;
};

struct IMediaParams : IUnknown {
    static constexpr GUID iid = ToGuid("6D6CBB61-A223-44AA-842F-A2F06750BE6E");
    virtual HRESULT GetParam(DWORD index, MP_DATA* value) = 0;
    virtual HRESULT SetParam(DWORD index, MP_DATA value) = 0;
    virtual HRESULT AddEnvelope(DWORD index, DWORD count, MP_ENVELOPE_SEGMENT* segments) = 0;
    virtual HRESULT FlushEnvelope(DWORD index, REFERENCE_TIME start, REFERENCE_TIME end) = 0;
    virtual HRESULT SetTimeFormat(GUID format, DWORD timeData) = 0;
};

// Is notified of the user's edits in the plug-in's editor. The plug-in implements it for its own parameters,
// and passes the calls on to the callback that the host has set with IMediaParamsSetUICallback.
struct IMediaParamsUICallback : IUnknown {
    static constexpr GUID iid = ToGuid("B8E0480A-E08D-4A5D-9228-248017032368");
    virtual HRESULT ParamsBeginCapture(DWORD* indices, DWORD count) = 0;
    virtual HRESULT ParamsChanged(DWORD* indices, DWORD count, MP_DATA* values) = 0;
    virtual HRESULT ParamsEndCapture(DWORD* indices, DWORD count) = 0;
};

struct IMediaParamsSetUICallback : IUnknown {
    static constexpr GUID iid = ToGuid("F5011136-C416-48B9-8C35-E7C5F9AA6FDF");
    virtual HRESULT SetUICallback(IMediaParamsUICallback* callback) = 0;
};
