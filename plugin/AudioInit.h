// Optional interfaces for values of custom properties that take part in the audio processing.
#pragma once

#include "foundation/description/CustomProperty.h"
#include "foundation/runtime/NamedObjectsFactory.h"

#include <cstdint>

namespace Ardel::Audio {

struct CAudioSetup {
    double sampleRate = 0;
    int32_t maxBlockSize = 0; // frames; 0: unknown
    int32_t inputsCount = 0;  // channels
    int32_t outputsCount = 0;
};

class IAudioInit {
public:
    static constexpr const char* InterfaceId = "{8A9E5CCD-CA2F-4624-9AB6-BFC70768FEBE}";
    virtual void Initialize(const CAudioSetup& setup) = 0;
    virtual ~IAudioInit() = default;
};

class ISampleRate {
public:
    static constexpr const char* InterfaceId = "{574C8AD2-6323-4f69-8F26-2E156B5F914C}";
    virtual void SetSampleRate(double rateHz) = 0;
    virtual double GetSampleRate() const = 0;
    virtual ~ISampleRate() = default;
};

// For values that read preferences from the global model, for example where hosted plug-ins are installed.
class IPreferencesConnect : public virtual Core::IDisconnect {
public:
    static constexpr const char* InterfaceId = "{E00CA5A9-58FA-4e78-B724-556D1F9F9E2D}";
    // The factory may be destroyed after this call. The objects that it has created belong to the value.
    virtual void Connect(Runtime::INamedObjectsFactory& preferences) = 0;
};

// Ignores values with neither ISampleRate nor IAudioInit. Returns whether the value may have changed.
bool ApplyAudioSetup(DataModel::Objects::IDynamicPropertyValue& value, const CAudioSetup& setup);
void DisconnectPreferences(const DataModel::Objects::IDynamicPropertyValue& value);

} // namespace Ardel::Audio
