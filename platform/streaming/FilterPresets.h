// The presets that an effect brings along, as hosts list them.
#pragma once

#include "platform/com/Unknown.h"

struct IStaticFilterPreset : IUnknown {
    static constexpr GUID iid = ToGuid("36A22460-0CC9-11D0-8574-00A0C9053912");
    virtual HRESULT GetPresetCount(LONG* count) = 0;
    virtual HRESULT GetPresetName(LONG index, WCHAR* name, LONG size) = 0; // size in characters
    virtual HRESULT LoadPreset(LONG index) = 0;
};
