// The binding of one parameter to MIDI controllers and to the host's automation.
#pragma once

#include "dsp/filter/MIDICCSetting.h"
#include "foundation/containers/Collections.h"
#include "foundation/serialization/Serialization.h"

#include <atomic>

namespace Ardel::Audio::Plugin {

// Any thread may read and set the fields. The range starts as [0, 0]: the owner gives it
// the parameter's.
class CMIDICCSetting : public virtual IMIDICCSetting, public virtual Serialization::ISerializable {
public:
    // The default is also what old records, which know one switch only, give the automation.
    explicit CMIDICCSetting(bool automationDefault = false)
        : automationEnabled_(automationDefault), automationDefault_(automationDefault) {}
    CMIDICCSetting(const CMIDICCSetting& other);
    CMIDICCSetting& operator=(const CMIDICCSetting& other); // notifies nobody

    void SetMIDIEnabled(bool enabled) override { Change(midiEnabled_, enabled); }
    bool IsMIDIEnabled() const override { return midiEnabled_; }
    int GetType() const override { return type_; }
    void SetType(int type) override { Change(type_, type); }
    int GetChannel() const override { return channel_; }
    void SetChannel(int channel) override { Change(channel_, channel); }
    int GetNumber() const override { return number_; }
    void SetNumber(int number) override { Change(number_, number); }
    void SetAutomationEnabled(bool enabled) override { Change(automationEnabled_, enabled); }
    bool IsAutomationEnabled() const override { return automationEnabled_; }
    DataModel::Objects::EParamValueCurve GetCurve() const override {
        return static_cast<DataModel::Objects::EParamValueCurve>(curve_.load());
    }
    void SetCurve(int curve) override { Change(curve_, curve); }
    double GetMin() const override { return min_; }
    void SetMin(double min) override { Change(min_, min); }
    double GetMax() const override { return max_; }
    void SetMax(double max) override { Change(max_, max); }
    Core::IEventProvider& GetChangedEvent() override { return changed_; }

    bool IsEqual(const CMIDICCSetting& other) const; // but for the automation default

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override; // notifies once

private:
    template <class T>
    void Change(std::atomic<T>& field, T value) {
        if (field.exchange(value) != value) changed_.Notify();
    }
    void Assign(const CMIDICCSetting& other); // all but the automation default

    std::atomic<int> channel_ = 0;
    std::atomic<int> number_ = 0;
    std::atomic<bool> midiEnabled_ = false;
    std::atomic<bool> automationEnabled_;
    bool automationDefault_;
    std::atomic<double> min_ = 0;
    std::atomic<double> max_ = 0;
    std::atomic<int> curve_ = DataModel::Objects::CurveLinear;
    std::atomic<int> type_ = 0;
    System::CMTEventProvider changed_;
};

// Inputs follow the host's automation from the start.
class CInputMIDICCSetting : public CMIDICCSetting {
public:
    CInputMIDICCSetting() : CMIDICCSetting(true) {}
};

using IConstMIDICCSettings = Containers::IConstVector<IMIDICCSetting>;
using IMIDICCSettings = Containers::IVector<IMIDICCSetting>;
template <class Setting>
using TMIDICCSettings = CoreUtilities::TDynamicCollection<Setting, IMIDICCSetting, IMIDICCSettings>;

// Through the setters, as far as both lists go.
void CopyMIDICCSettings(const IConstMIDICCSettings& source, IMIDICCSettings& destination);

// The index of the stored name; false, with the value as it was, for any other text.
bool ReadEnumByName(const Serialization::IReadDataStream& reader, const char* key, int& value, int count,
                    const char* const* names);

} // namespace Ardel::Audio::Plugin
