#include "plugin/MIDICCSetting.h"

#include <algorithm>
#include <iterator>

namespace Ardel::Audio::Plugin {

namespace {

// Settings are stored with these names instead of the numeric values, which are the indices.
constexpr const char* CurveNames[] = {"Log3", "Log2",   "Log1", "Log0", "Square Root", "Log", "Linear",
                                      "Exp",  "Square", "Exp0", "Exp1", "Exp2",        "Exp3"};
constexpr const char* TypeNames[] = {"CC", "NoteOnOff", "Note"};
constexpr int CCSettingVersion = 3;
constexpr int FirstVersionWithType = 2;
constexpr int FirstVersionWithAutomation = 3;

template <int count>
bool WriteEnumName(Serialization::IWriteDataStream& writer, const char* key, int value,
                   const char* const (&names)[count]) {
    return value >= 0 && value < count && writer.WriteString(key, names[value]);
}

template <class T>
bool ReadField(const Serialization::IReadDataStream& reader, const char* key, std::atomic<T>& field,
               bool (Serialization::IReadDataStream::*read)(const char*, T&) const) {
    T value = field;
    if (!(reader.*read)(key, value)) return false;
    field = value;
    return true;
}

} // namespace

CMIDICCSetting::CMIDICCSetting(const CMIDICCSetting& other) : CMIDICCSetting(other.automationDefault_) {
    Assign(other);
}

CMIDICCSetting& CMIDICCSetting::operator=(const CMIDICCSetting& other) {
    automationDefault_ = other.automationDefault_;
    Assign(other);
    return *this;
}

void CMIDICCSetting::Assign(const CMIDICCSetting& other) {
    channel_ = other.GetChannel();
    number_ = other.GetNumber();
    midiEnabled_ = other.IsMIDIEnabled();
    automationEnabled_ = other.IsAutomationEnabled();
    min_ = other.GetMin();
    max_ = other.GetMax();
    curve_ = other.GetCurve();
    type_ = other.GetType();
}

bool CMIDICCSetting::IsEqual(const CMIDICCSetting& other) const {
    return channel_ == other.channel_ && number_ == other.number_ && midiEnabled_ == other.midiEnabled_ &&
           automationEnabled_ == other.automationEnabled_ && min_ == other.min_ && max_ == other.max_ &&
           curve_ == other.curve_ && type_ == other.type_;
}

bool CMIDICCSetting::SerializeTo(Serialization::IWriteDataStream& writer) const {
    bool ok = writer.WriteInt("channel", channel_);
    ok &= writer.WriteInt("version", CCSettingVersion);
    ok &= writer.WriteInt("number", number_);
    ok &= writer.WriteBool("midiEnabled", midiEnabled_);
    ok &= writer.WriteBool("automationEnabled", automationEnabled_);
    ok &= WriteEnumName(writer, "curve", curve_, CurveNames);
    ok &= writer.WriteDouble("min", min_);
    ok &= writer.WriteDouble("max", max_);
    ok &= WriteEnumName(writer, "type", type_, TypeNames);
    return ok;
}

bool CMIDICCSetting::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    using Stream = Serialization::IReadDataStream;
    const CMIDICCSetting before(*this);
    const bool incremental = reader.IsIncremental();
    // An incremental stream may omit unchanged values. The result is then false, which isn't an error.
    int32_t version = 0;
    bool isComplete = reader.ReadInt("version", version);
    if (incremental) version = CCSettingVersion; // an omitted version is the current one, not 0
    isComplete &= ReadField(reader, "channel", channel_, &Stream::ReadInt);
    isComplete &= ReadField(reader, "number", number_, &Stream::ReadInt);
    if (version >= FirstVersionWithAutomation) {
        isComplete &= ReadField(reader, "midiEnabled", midiEnabled_, &Stream::ReadBool);
        isComplete &= ReadField(reader, "automationEnabled", automationEnabled_, &Stream::ReadBool);
    } else { // earlier versions had a switch only for MIDI
        isComplete &= ReadField(reader, "enabled", midiEnabled_, &Stream::ReadBool);
        automationEnabled_ = automationDefault_;
    }
    // If an incremental stream lacks the curve, it hasn't changed. In a complete one, it is then linear.
    int curve = incremental ? curve_.load() : static_cast<int>(DataModel::Objects::CurveLinear);
    isComplete &= ReadEnumByName(reader, "curve", curve, std::size(CurveNames), CurveNames);
    curve_ = curve;
    isComplete &= ReadField(reader, "min", min_, &Stream::ReadDouble);
    isComplete &= ReadField(reader, "max", max_, &Stream::ReadDouble);
    if (version >= FirstVersionWithType) {
        int type = type_;
        isComplete &= ReadEnumByName(reader, "type", type, std::size(TypeNames), TypeNames);
        type_ = type;
    }
    if (!IsEqual(before)) changed_.Notify();
    return isComplete;
}

void CopyMIDICCSettings(const IConstMIDICCSettings& source, IMIDICCSettings& destination) {
    const int count = std::min(source.GetCount(), destination.GetCount());
    for (int i = 0; i < count; ++i) {
        const IMIDICCSetting& from = source.Get(i);
        IMIDICCSetting& to = destination.Get(i);
        to.SetType(from.GetType());
        to.SetChannel(from.GetChannel());
        to.SetMIDIEnabled(from.IsMIDIEnabled());
        to.SetAutomationEnabled(from.IsAutomationEnabled());
        to.SetNumber(from.GetNumber());
        to.SetCurve(from.GetCurve());
        to.SetMax(from.GetMax());
        to.SetMin(from.GetMin());
    }
}

bool ReadEnumByName(const Serialization::IReadDataStream& reader, const char* key, int& value, int count,
                    const char* const* names) {
    Core::CCharString text;
    if (!reader.ReadString(key, text)) return false;
    const char* const* const name = std::find(names, names + count, text);
    if (name == names + count) return false;
    value = static_cast<int>(name - names);
    return true;
}

} // namespace Ardel::Audio::Plugin
