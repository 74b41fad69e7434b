#pragma once

#include "platform/com/Unknown.h"

// Lets hosts list and load the factory presets of an effect.
struct IStaticFilterPreset : IUnknown {
    static constexpr GUID iid = ToGuid("36A22460-0CC9-11D0-8574-00A0C9053912");
    virtual HRESULT GetPresetCount(LONG* count) = 0;
    virtual HRESULT GetPresetName(LONG index, WCHAR* name, LONG size) = 0; // `size` counts characters
    virtual HRESULT LoadPreset(LONG index) = 0;
};
