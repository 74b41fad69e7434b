// Connects one parameter to a MIDI controller and to the host's automation.
#pragma once

#include "dsp/filter/MIDICCSetting.h"
#include "foundation/containers/Collections.h"
#include "foundation/serialization/Serialization.h"

#include <atomic>

namespace Ardel::Audio::Plugin {

constexpr int AnyMIDIChannel = 0; // a setting's channel; the others are 1 to 16

// Any thread may call the getters and setters. Until the owner sets the parameter's range, it is [0, 0].
class CMIDICCSetting : public virtual IMIDICCSetting, public virtual Serialization::ISerializable {
public:
    // `automationDefault` is also used when old settings are read, which contain no switch for automation.
    explicit CMIDICCSetting(bool automationDefault = false)
        : automationEnabled_(automationDefault), automationDefault_(automationDefault) {}
    CMIDICCSetting(const CMIDICCSetting& other);
    CMIDICCSetting& operator=(const CMIDICCSetting& other); // doesn't notify listeners

    void SetMIDIEnabled(bool enabled) override { ChangeField(midiEnabled_, enabled); }
    bool IsMIDIEnabled() const override { return midiEnabled_; }
    int GetType() const override { return type_; }
    void SetType(int type) override { ChangeField(type_, type); }
    int GetChannel() const override { return channel_; }
    void SetChannel(int channel) override { ChangeField(channel_, channel); }
    int GetNumber() const override { return number_; }
    void SetNumber(int number) override { ChangeField(number_, number); }
    void SetAutomationEnabled(bool enabled) override { ChangeField(automationEnabled_, enabled); }
    bool IsAutomationEnabled() const override { return automationEnabled_; }
    DataModel::Objects::EParamValueCurve GetCurve() const override {
        return static_cast<DataModel::Objects::EParamValueCurve>(curve_.load());
    }
    void SetCurve(int curve) override { ChangeField(curve_, curve); }
    double GetMin() const override { return min_; }
    void SetMin(double min) override { ChangeField(min_, min); }
    double GetMax() const override { return max_; }
    void SetMax(double max) override { ChangeField(max_, max); }
    Core::IEventProvider& GetChangedEvent() override { return changed_; }

    bool IsEqual(const CMIDICCSetting& other) const; // ignores automationDefault_

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override; // one event for all changes

private:
    template <class T>
    void ChangeField(std::atomic<T>& field, T value) {
        if (field.exchange(value) != value) changed_.Notify();
    }
    void Assign(const CMIDICCSetting& other); // doesn't copy automationDefault_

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

// By default, inputs follow the host's automation.
class CInputMIDICCSetting : public CMIDICCSetting {
public:
    CInputMIDICCSetting() : CMIDICCSetting(true) {}
};

using IConstMIDICCSettings = Containers::IConstVector<IMIDICCSetting>;
using IMIDICCSettings = Containers::IVector<IMIDICCSetting>;
template <class Setting>
using TMIDICCSettings = CoreUtilities::TDynamicCollection<Setting, IMIDICCSetting, IMIDICCSettings>;

// Notifies the destination's listeners. If one list is longer, the rest of it is ignored.
void CopyMIDICCSettings(const IConstMIDICCSettings& source, IMIDICCSettings& destination);

// Sets `value` to the index of the stored text in `names`. If the text isn't there, `value` doesn't change,
// and the result is false.
bool ReadEnumByName(const Serialization::IReadDataStream& reader, const char* key, int& value, int count,
                    const char* const* names);

} // namespace Ardel::Audio::Plugin
