// Lists in a stream: the count under the item name followed by "Count", the elements
// under the item name followed by their number.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <algorithm>
#include <list>

namespace Ardel::Serialization {

// Writes any range of serializable elements; all are written even after a failure.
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

// Reads a list whose length follows the stored count. The count is not trusted: the list
// grows element by element and, on a complete stream, only as far as there are entries.
template <class Item, class List = std::list<Item>>
class TStdContainerDeSerializer : public virtual IDeSerialize {
public:
    TStdContainerDeSerializer(List& list, const char* itemName) : list_(list), itemName_(itemName) {}
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const bool incremental = reader.IsIncremental();
        auto n = static_cast<int32_t>(list_.size());
        if (!reader.ReadInt(CountKey(itemName_).GetString(), n) && !incremental) return false;
        n = std::max(n, 0);
        bool ok = true;
        int32_t i = 0;
        auto position = list_.begin();
        for (; position != list_.end() && i < n; ++position, ++i)
            ok &= Read(reader, i, *position);
        list_.erase(position, list_.end());
        // An element that a difference leaves out is a new one all the same.
        for (; i < n && (ok || incremental); ++i) {
            Item item;
            ok &= Read(reader, i, item);
            if (ok || incremental) list_.push_back(std::move(item));
        }
        return ok || incremental;
    }

private:
    bool Read(const IReadDataStream& reader, int32_t i, Item& item) const {
        return reader.ReadObject(ItemKey(itemName_, i).GetString(), item);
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

// Reads the existing elements of a range and leaves its length alone.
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

// The vector forms of the same layout.
template <class Vector>
using TVectorSerializer = TListSerializer<Vector>;
template <class Item, class Vector>
using TDynamicVectorDeSerializer = TStdContainerDeSerializer<Item, Vector>;

} // namespace Ardel::Serialization
