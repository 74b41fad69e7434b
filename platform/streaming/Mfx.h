// Interfaces by which a host and a software synthesizer exchange MIDI messages, and by which the host
// converts musical time. A quarter note has 960 ticks.
#pragma once

#include "platform/com/Unknown.h"

// The bytes of a MIDI message. MfxEvent describes a message by its meaning instead.
struct MfxData {
    LONG ticks;
    BYTE status;
    BYTE data1;
    BYTE data2;
    BYTE padding;
};
static_assert(sizeof(MfxData) == 8);

constexpr LONG MFX_CONTROLLER = 2;

#pragma pack(push, 1)
struct MfxEvent {
    LONG ticks;
    BYTE port;
    BYTE channel;
    LONG kind; // `controller` and `value` are only used for MFX_CONTROLLER
    BYTE controller;
    BYTE value;
    BYTE rest[5];
};
#pragma pack(pop)
static_assert(sizeof(MfxEvent) == 17);

enum MFX_TIME_FORMAT : int32_t {
    MFX_SECONDS = 1,
    MFX_SAMPLES = 2,
    MFX_TICKS = 3,
    MFX_MEASURE_BEAT_TICK = 5,
    MFX_FRAME_TIME = 6
};

struct MfxMeasureTime {
    LONG measure;
    int16_t beat; // the first beat is 1
    int16_t tick;
};
struct MfxFrameTime {
    int16_t rate; // from 0 to 5; each number stands for a frame rate, for example 1 for 25 frames per second
    int16_t padding;
    LONG offset;
};
struct MfxTime {
    MFX_TIME_FORMAT format;
    union {
        int64_t samples;
        LONG ticks;
        double seconds;
        MfxMeasureTime measure;
        MfxFrameTime frame;
    };
};
static_assert(sizeof(MfxTime) == 16);

struct MfxMeter {
    LONG numerator;
    LONG denominatorExponent; // 3 stands for a denominator of 8
};

// ---- interfaces of the host

struct IMfxDataQueue : IUnknown {
    virtual HRESULT Add(const MfxData* data) = 0;
    virtual HRESULT GetCount(LONG* count) = 0;
    virtual HRESULT GetAt(LONG index, MfxData* data) = 0;
};

struct IMfxEventQueue : IUnknown {
    virtual HRESULT Add(const MfxEvent* event) = 0;
    virtual HRESULT GetCount(LONG* count) = 0;
    virtual HRESULT GetAt(LONG index, MfxEvent* event) = 0;
};

struct IMfxInputPort;

struct IMfxInputCallback : IUnknown {
    static constexpr GUID iid = ToGuid("FA1B1A27-8B1E-4C4C-9EAE-F8C60E05381D");
    virtual HRESULT OnEvent(IMfxInputPort* port, const MfxEvent* event) = 0;
};

struct IMfxTempoMap : IUnknown {
    static constexpr GUID iid = ToGuid("FF76F7C3-F166-11D1-A8E0-0000A0090DAF");
    virtual LONG TicksToMs(LONG ticks) = 0;
    virtual LONG MsToTicks(LONG ms) = 0;
    virtual LONG GetCount() = 0;
    virtual LONG GetIndexAt(LONG ticks) = 0;
    virtual LONG GetTicks(LONG index) = 0;
    virtual LONG GetTempo(LONG index) = 0; // hundredths of a beat per minute
};

struct IMfxMeterMap : IUnknown {
    static constexpr GUID iid = ToGuid("FF76F7C4-F166-11D1-A8E0-0000A0090DAF");
    virtual HRESULT TicksToMeasure(LONG ticks, MfxMeasureTime* time) = 0;
    virtual LONG GetCount() = 0;
    virtual LONG GetIndexAt(LONG ticks) = 0;
    virtual LONG GetTicks(LONG index) = 0;
    virtual HRESULT GetMeter(LONG index, MfxMeter* meter) = 0;
};

struct IMfxTimeConverter : IUnknown {
    static constexpr GUID iid = ToGuid("FF94ABA0-4DF9-4120-947D-5E303E49B81F");
    // The caller must set target->format.
    virtual HRESULT Convert(const MfxTime* source, MfxTime* target) = 0;
};

// ---- interfaces of the synthesizer

struct IMfxInputPort : IUnknown {
    static constexpr GUID iid = ToGuid("49C2EE08-7DCA-4DF3-9A41-35CFDB44F12E");
    virtual HRESULT SetCallback(IMfxInputCallback* callback) = 0;
    virtual HRESULT GetCallback(IMfxInputCallback** callback) = 0;
};

// `size` is the size of the buffer for the text, including the terminating zero.
struct IMfxNameList : IUnknown {
    static constexpr GUID iid = ToGuid("857F3281-02A9-11D2-A8E0-0000A0090B97");
    virtual HRESULT GetTitle(char* text, LONG size) = 0;
    virtual HRESULT GetCount(LONG* count) = 0;
    virtual HRESULT GetName(LONG index, char* text, LONG size) = 0;
};

struct IMfxNameList2 : IMfxNameList {
    static constexpr GUID iid = ToGuid("BADA6CF9-77A5-4F48-B6FA-66154E4B163B");
    virtual HRESULT GetNameCount(LONG* count) = 0;
    virtual HRESULT Reserved7(void*) = 0;
    virtual HRESULT Reserved8(void*, void*, void*, void*) = 0;
    virtual HRESULT FindName(LONG key, char* text, LONG size) = 0;
};

struct IMfxInstrument : IUnknown {
    static constexpr GUID iid = ToGuid("2AC171DF-81E3-496C-BA7A-92EF10B417D9");
    virtual HRESULT GetName(char* text, LONG size) = 0;
    virtual HRESULT GetBanks(LONG** banks, LONG* count) = 0; // the caller frees `banks` with CoTaskMemFree
    virtual HRESULT IsDrumPatch(LONG bank, LONG patch) = 0;
    virtual HRESULT IsPatchAvailable(LONG bank, LONG patch) = 0;
    virtual HRESULT GetPatchNames(LONG bank, IMfxNameList** names) = 0;
    virtual HRESULT GetNoteNames(LONG bank, LONG patch, IMfxNameList** names) = 0;
    virtual HRESULT GetControllerNames(IMfxNameList** names) = 0;
    virtual HRESULT GetRPNNames(IMfxNameList** names) = 0;
    virtual HRESULT GetNRPNNames(IMfxNameList** names) = 0;
};

// Times are in ticks.
struct IMfxSoftSynth : IUnknown {
    static constexpr GUID iid = ToGuid("5BBDF239-3046-4DAA-8ADD-3B9373545B74");
    virtual HRESULT Connect(IUnknown* context) = 0; // `context` provides the host's interfaces
    virtual HRESULT Disconnect() = 0;
    virtual HRESULT OnStart(LONG start) = 0;
    virtual HRESULT OnLoop(LONG first, LONG second) = 0;
    virtual HRESULT OnStop(LONG time) = 0;
    virtual HRESULT OnEvents(LONG, LONG, LONG, IMfxEventQueue* events) = 0;
    virtual HRESULT OnData(LONG, IMfxDataQueue* data) = 0;
    virtual HRESULT GetBanks(LONG** banks, LONG* count) = 0;
    virtual HRESULT IsDrumPatch(LONG bank, LONG patch) = 0;
    virtual HRESULT IsPatchAvailable(LONG bank, LONG patch) = 0;
    virtual HRESULT GetPatchNames(LONG bank, IMfxNameList** names) = 0;
    virtual HRESULT GetNoteNames(LONG bank, LONG patch, IMfxNameList** names) = 0;
    virtual HRESULT GetControllerNames(IMfxNameList** names) = 0;
    virtual HRESULT GetRPNNames(IMfxNameList** names) = 0;
    virtual HRESULT GetNRPNNames(IMfxNameList** names) = 0;
};
