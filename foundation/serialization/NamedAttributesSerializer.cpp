#include "foundation/serialization/NamedAttributesSerializer.h"

#include "foundation/serialization/Lists.h"
#include "foundation/serialization/NamedValue.h"

namespace Ardel::Serialization {

namespace {

using NamedTexts = std::list<TSerializableNamedValue<const char*>>;

NamedTexts GetSortedAttributes(const Containers::IConstNamedAttributes& attributes) {
    NamedTexts list;
    const auto name = attributes.CreateNamesIterator();
    const auto value = attributes.CreateValuesIterator();
    for (name->First(), value->First(); !name->IsDone() && !value->IsDone(); name->Next(), value->Next())
        list.emplace_back(name->GetCurrent(), value->GetCurrent());
    list.sort([](const auto& a, const auto& b) { return a.name < b.name; });
    return list;
}

} // namespace

bool CNamedAttributesSerializer::SerializeTo(IWriteDataStream& writer) const {
    return SerializeStdContainer(writer, "namedValues", GetSortedAttributes(*attributes_), "item");
}

bool CNamedAttributesDeSerializer::DeSerializeFrom(const IReadDataStream& reader) {
    NamedTexts list;
    // An incremental stream only contains changes to the old list. It identifies elements by their positions
    // in the list that SerializeTo has sorted.
    if (reader.IsIncremental()) list = GetSortedAttributes(*attributes_);
    const bool isRead = DeSerializeStdContainer(reader, "namedValues", list, "item");
    attributes_->Clear(); // even if reading has failed: a complete stream replaces all old attributes
    // An incremental stream lacks the list if it hasn't changed. `list` then contains the old attributes.
    const bool isListComplete = isRead || reader.IsIncremental();
    if (!isListComplete) return false;
    for (const auto& item : list)
        attributes_->SetAttribute(item.name.GetString(), item.value.GetString());
    return true;
}

} // namespace Ardel::Serialization
