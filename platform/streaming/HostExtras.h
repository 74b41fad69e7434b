// Two small interfaces that hosts of audio effects know besides the streaming ones.
#pragma once

#include "platform/com/Unknown.h"

// The effect's own presets.
struct IStaticFilterPreset : IUnknown {
    static constexpr GUID iid = ToGuid("36A22460-0CC9-11D0-8574-00A0C9053912");
    virtual HRESULT GetPresetCount(LONG* count) = 0;
    virtual HRESULT GetPresetName(LONG index, WCHAR* name, LONG size) = 0; // size in characters
    virtual HRESULT LoadPreset(LONG index) = 0;
};

// A value that some hosts keep with each sample.
struct ISampleExtension : IUnknown {
    static constexpr GUID iid = ToGuid("447DA113-4AC8-4833-849A-2BA285E1E52B");
    virtual HRESULT GetValue(LONG* value) = 0;
    virtual HRESULT SetValue(LONG value) = 0;
};
