// Reads and writes lists of objects. Their keys are those of ItemKey and CountKey.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <algorithm>
#include <list>
#include <utility>

namespace Ardel::Serialization {

// Writes all elements of a range, even if writing one of them fails.
template <class Range>
class TListSerializer : public virtual ISerialize {
public:
    TListSerializer(const Range& range, const char* itemName) : range_(range), itemName_(itemName) {}
    bool SerializeTo(IWriteDataStream& writer) const override {
        int32_t count = 0;
        bool ok = true;
        for (const auto& item : range_)
            ok &= writer.WriteObject(ItemKey(itemName_, count++).GetString(), item);
        return writer.WriteInt(CountKey(itemName_).GetString(), count) && ok;
    }

private:
    const Range& range_;
    const char* itemName_;
};

// Reads the "name" of a list element.
class CNameReader : public virtual IDeSerialize {
public:
    bool DeSerializeFrom(const IReadDataStream& reader) override { return reader.ReadString("name", name); }

    Core::CCharString name;
};

// Reads a list and changes its length to the stored count. As the count may be wrong, elements are added one
// by one until reading fails. An element that an incremental stream lacks keeps its values; if it is new, it
// has its default values.
template <class Item, class List = std::list<Item>>
class TStdContainerDeSerializer : public virtual IDeSerialize {
public:
    TStdContainerDeSerializer(List& list, const char* itemName) : list_(list), itemName_(itemName) {}
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        auto count = static_cast<int32_t>(list_.size()); // used if an incremental stream lacks the count
        const bool hasCount = reader.ReadInt(CountKey(itemName_).GetString(), count);
        if (!hasCount && !reader.IsIncremental()) return false;
        bool ok = true;
        int32_t i = 0;
        auto position = list_.begin();
        for (; position != list_.end() && i < count; ++position, ++i) {
            if (reader.IsIncremental()) FetchNamedItem(reader, i, *position);
            ok &= ReadItem(reader, i, *position);
        }
        list_.erase(position, list_.end()); // if the new list is shorter
        // After any failure, no more items are added, because the count may be wrong.
        for (; i < count && ok; ++i) {
            Item item;
            ok = ReadItem(reader, i, item);
            if (ok) list_.push_back(std::move(item));
        }
        return ok;
    }

private:
    // An incremental stream may lack elements, so reading them never fails.
    bool ReadItem(const IReadDataStream& reader, int32_t i, Item& item) const {
        return reader.ReadObject(ItemKey(itemName_, i).GetString(), item) || reader.IsIncremental();
    }
    // Element i of an incremental stream changes one item of an earlier list. If this item has a name, it is
    // found even if it has moved since: it is then swapped with `item`, which is about to be read. For
    // example, if element 0 has the name "c", the list a, b, c becomes c, b, a.
    void FetchNamedItem(const IReadDataStream& reader, int32_t i, Item& item) {
        if constexpr (requires { item.name; }) {
            CNameReader changed;
            const bool hasName = reader.ReadObject(ItemKey(itemName_, i).GetString(), changed);
            if (!hasName || item.name == changed.name) return;
            const auto found = std::find_if(list_.begin(), list_.end(), [&changed](const Item& other) {
                return other.name == changed.name;
            });
            if (found != list_.end()) std::swap(*found, item);
        }
    }

    List& list_;
    const char* itemName_;
};

template <class List>
bool SerializeStdContainer(IWriteDataStream& writer, const char* key, const List& list,
                           const char* itemName) {
    return writer.WriteObject(key, TListSerializer<List>(list, itemName));
}

template <class List>
bool DeSerializeStdContainer(const IReadDataStream& reader, const char* key, List& list,
                             const char* itemName) {
    TStdContainerDeSerializer<typename List::value_type, List> deserializer(list, itemName);
    return reader.ReadObject(key, deserializer);
}

// Reads into the existing elements of a range, without changing its length.
template <class Range>
class TVectorDeSerializer : public virtual IDeSerialize {
public:
    TVectorDeSerializer(Range& range, const char* itemName) : range_(range), itemName_(itemName) {}
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        bool ok = true;
        int32_t i = 0;
        for (auto& item : range_)
            ok &= reader.ReadObject(ItemKey(itemName_, i++).GetString(), item);
        return ok || reader.IsIncremental();
    }

private:
    Range& range_;
    const char* itemName_;
};

template <class Vector>
using TVectorSerializer = TListSerializer<Vector>;
template <class Item, class Vector>
using TDynamicVectorDeSerializer = TStdContainerDeSerializer<Item, Vector>;

} // namespace Ardel::Serialization
