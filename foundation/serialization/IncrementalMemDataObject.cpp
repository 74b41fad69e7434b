#include "foundation/serialization/IncrementalMemDataObject.h"

#include <algorithm>

namespace Ardel::Serialization {

namespace {

std::shared_ptr<CIncrementalDataBuffer> CreateObjectEntry(const CIncrementalMemDataObject* base = nullptr) {
    const auto entry = std::make_shared<CIncrementalDataBuffer>();
    entry->block.Set(DataObject, {});
    entry->object = std::make_shared<CIncrementalMemDataObject>(base);
    return entry;
}

} // namespace

bool CIncrementalDataBuffer::Equals(const CIncrementalDataBuffer& other) const {
    if (this == &other) return true;
    if (block.GetKind() != other.block.GetKind() || block.GetBytes() != other.block.GetBytes()) return false;
    if (object == other.object) return true;
    return object && other.object && object->HasSameEntries(*other.object);
}

bool CIncrementalMemDataObject::HasSameEntries(const CIncrementalMemDataObject& other) const {
    return entries_.size() == other.entries_.size() &&
           std::all_of(entries_.begin(), entries_.end(), [&other](const auto& pair) {
               const Entry theirs = other.Find(pair.first.GetString());
               return theirs && theirs->Equals(*pair.second);
           });
}

bool CIncrementalMemDataObject::HasKey(const char* key) const { return Find(key) != nullptr; }

void CIncrementalMemDataObject::Clear() {
    entries_.clear();
    unsharedBytes_ = 0;
    sameAsBase_ = false;
}

bool CIncrementalMemDataObject::RemoveKey(const char* key) {
    const auto entry = entries_.find(key);
    if (entry != entries_.end()) entries_.erase(entry);
    return true;
}

CIncrementalMemDataObject::Entry CIncrementalMemDataObject::Find(const char* key) const {
    const auto entry = entries_.find(key);
    return entry == entries_.end() ? nullptr : entry->second;
}

CIncrementalMemDataObject::Entry CIncrementalMemDataObject::FindInBase(const char* key) const {
    return base_ ? base_->Find(key) : nullptr;
}

const CDataBlock* CIncrementalMemDataObject::FindBlock(const char* key) const {
    const Entry entry = Find(key);
    return entry ? &entry->block : nullptr; // remains valid, because entries_ owns it, too
}

// `equals` and `set` are the two functions for the value's type, for example EqualsInt and SetInt. The value
// has two parts only if it consists of bytes: their address and their number.
template <class... A>
bool CIncrementalMemDataObject::Write(const char* key, bool (CDataBlock::*equals)(A...) const,
                                      bool (CDataBlock::*set)(A...), A... value) {
    const Entry old = FindInBase(key);
    const bool isUnchanged = old && (old->block.*equals)(value...);
    if (isUnchanged) {
        entries_[key] = old;
        return true;
    }
    sameAsBase_ = false;
    const auto entry = std::make_shared<CIncrementalDataBuffer>();
    entries_[key] = entry;
    const bool ok = (entry->block.*set)(value...);
    unsharedBytes_ += entry->block.GetBytes().size();
    return ok;
}

// Returns false if an entry is null or contains a plain value.
bool CIncrementalMemDataObject::AreVersionsOfSameObject(const Entry& a, const Entry& b) {
    return a && b && a->object && b->object && a->object->HasSameSubject(*b->object);
}

bool CIncrementalMemDataObject::IsNamedElement(const Entry& entry) {
    return entry->object && !entry->object->nameKey_.IsEmpty();
}

bool CIncrementalMemDataObject::HasNamedElements() const {
    return std::any_of(entries_.begin(), entries_.end(),
                       [](const auto& pair) { return IsNamedElement(pair.second); });
}

CIncrementalMemDataObject::CElements CIncrementalMemDataObject::GetNamedElements() const {
    CElements elements;
    for (const auto& [key, entry] : entries_)
        if (IsNamedElement(entry)) elements[entry->object->subject_.GetString()] = entry;
    return elements;
}

// If elements have been added to a list or removed from it, others have a new position. Returns the base's
// entry if it contains the same element with the same values, so that both snapshots can share the entry.
CIncrementalMemDataObject::Entry CIncrementalMemDataObject::FindMovedElement(const Entry& element) {
    if (!base_ || !IsNamedElement(element)) return nullptr;
    if (!baseElements_) baseElements_ = std::make_shared<CElements>(base_->GetNamedElements());
    const auto found = baseElements_->find(element->object->subject_.GetString());
    const bool isSame = found != baseElements_->end() && found->second->Equals(*element);
    return isSame ? found->second : nullptr;
}

bool CIncrementalMemDataObject::WriteObject(const char* key, const ISerialize& object) {
    const Entry old = FindInBase(key);
    const Entry entry = CreateObjectEntry(old ? old->object.get() : nullptr);
    const bool ok = object.SerializeTo(*entry->object);
    const bool isUnchanged = entry->object->IsSameAsBase(); // false if there is no old object
    if (isUnchanged) {
        entries_[key] = old;
        return ok;
    }
    sameAsBase_ = false;
    entry->object->SetBase(nullptr); // the base may be deleted before this entry
    const Entry moved = FindMovedElement(entry);
    entries_[key] = moved ? moved : entry;
    if (!moved) unsharedBytes_ += entry->object->unsharedBytes_;
    return ok;
}

void CIncrementalMemDataObject::SetSubject(const char* subject) {
    subject_ = subject;
    if (base_ && !HasSameSubject(*base_)) SetBase(nullptr);
}

bool CIncrementalMemDataObject::WriteName(const char* key, const char* name) {
    nameKey_ = key;
    SetSubject(name);
    return WriteString(key, name);
}

bool CIncrementalMemDataObject::KeepPreviousObject(const char* key) {
    const Entry old = FindInBase(key);
    if (!old || !old->object) return false;
    entries_[key] = old;
    return true;
}

bool CIncrementalMemDataObject::WriteData(const char* key, const void* data, int size) {
    return Write(key, &CDataBlock::EqualsData, &CDataBlock::SetData, data, size);
}
bool CIncrementalMemDataObject::WriteString(const char* key, const char* text) {
    return Write(key, &CDataBlock::EqualsString, &CDataBlock::SetString, text);
}
bool CIncrementalMemDataObject::WriteDouble(const char* key, double value) {
    return Write(key, &CDataBlock::EqualsDouble, &CDataBlock::SetDouble, value);
}
bool CIncrementalMemDataObject::WriteFloat(const char* key, float value) {
    return Write(key, &CDataBlock::EqualsFloat, &CDataBlock::SetFloat, value);
}
bool CIncrementalMemDataObject::WriteInt(const char* key, int32_t value) {
    return Write(key, &CDataBlock::EqualsInt, &CDataBlock::SetInt, value);
}
bool CIncrementalMemDataObject::WriteBool(const char* key, bool value) {
    return Write(key, &CDataBlock::EqualsBool, &CDataBlock::SetBool, value);
}

bool CIncrementalMemDataObject::ReadObject(const char* key, IDeSerialize& object) const {
    const Entry entry = Find(key);
    return entry && entry->object && object.DeSerializeFrom(*entry->object);
}

// Returns true if both objects have the same keys. If they are lists of named elements, the names must be the
// same, too.
bool CIncrementalMemDataObject::HasSameKeysAndNames(const CIncrementalMemDataObject& other) const {
    return entries_.size() == other.entries_.size() &&
           std::all_of(entries_.begin(), entries_.end(), [&other](const auto& pair) {
               const Entry theirs = other.Find(pair.first.GetString());
               const auto& element = pair.second->object;
               const bool hasName = element && !element->nameKey_.IsEmpty();
               return theirs && (!hasName || (theirs->object && element->HasSameSubject(*theirs->object)));
           });
}

// Entries are compared by their addresses: a value that was edited and then set back still counts as edited.
// Nested objects are merged value by value only if they have the same keys and names. Otherwise, they may be
// lists of different lengths, which can only be merged if their elements have names.
CIncrementalMemDataObject::Entry CIncrementalMemDataObject::MergeEntry(const Entry& own, const Entry& from,
                                                                       const Entry& to) {
    const bool wasEdited = own != from;
    if (!wasEdited) return to;
    if (!AreVersionsOfSameObject(own, from) || !AreVersionsOfSameObject(own, to)) return own;
    const bool canMergeValues =
        own->object->HasSameKeysAndNames(*from->object) && own->object->HasSameKeysAndNames(*to->object);
    if (!canMergeValues && !own->object->HasNamedElements()) return own;
    const auto merged = std::make_shared<CIncrementalDataBuffer>(*own);
    merged->object = std::make_shared<CIncrementalMemDataObject>(*own->object);
    if (canMergeValues)
        merged->object->ApplyChanges(*from->object, *to->object);
    else
        merged->object->ApplyChangesToElements(*from->object, *to->object);
    return merged;
}

// Merges the named elements that all three lists contain, at any position. The others stay as they are.
void CIncrementalMemDataObject::ApplyChangesToElements(const CIncrementalMemDataObject& from,
                                                       const CIncrementalMemDataObject& to) {
    const CElements elementsBefore = from.GetNamedElements(), elementsAfter = to.GetNamedElements();
    for (auto& [key, entry] : entries_) {
        if (!IsNamedElement(entry)) continue;
        const char* const name = entry->object->subject_.GetString(); // set by WriteName
        const auto before = elementsBefore.find(name), after = elementsAfter.find(name);
        const bool isInAll = before != elementsBefore.end() && after != elementsAfter.end();
        if (!isInAll) continue;
        const bool hasChanged = before->second != after->second; // unchanged elements share one entry
        if (hasChanged) entry = MergeEntry(entry, before->second, after->second);
    }
}

void CIncrementalMemDataObject::ApplyChanges(const CIncrementalMemDataObject& from,
                                             const CIncrementalMemDataObject& to) {
    const auto applyChange = [&](const char* key) {
        // An entry is null if the object doesn't contain the key.
        const Entry before = from.Find(key), after = to.Find(key);
        if (before == after) return;
        const Entry own = Find(key);
        const Entry merged = MergeEntry(own, before, after);
        if (merged == own) return;
        RemoveKey(key);
        if (merged) entries_[key] = merged; // null if the change has removed the key
    };
    for (const auto& pair : to.entries_)
        applyChange(pair.first.GetString());
    for (const auto& pair : from.entries_) { // the keys that the change has removed
        const bool isRemoved = !to.HasKey(pair.first.GetString());
        if (isRemoved) applyChange(pair.first.GetString());
    }
}

bool CIncrementalMemDataObject::CopyTo(IWriteDataStream& writer) const {
    bool ok = true;
    for (const auto& [key, entry] : entries_)
        ok &= entry->object ? writer.WriteObject(key.GetString(), CStreamCopy(*entry->object))
                            : entry->block.CopyTo(writer, key.GetString());
    return ok;
}

bool CIncrementalMemDataObject::ComputeDifference(const CIncrementalMemDataObject& from,
                                                  const CIncrementalMemDataObject& to,
                                                  CIncrementalMemDataObject& out) {
    if (to.base_ != &from && from.base_ != &to) return false;
    CollectDifference(from, to, out);
    return true;
}

// Unlike ComputeDifference, this doesn't compare the bases, because nested objects have none.
void CIncrementalMemDataObject::CollectDifference(const CIncrementalMemDataObject& from,
                                                  const CIncrementalMemDataObject& to,
                                                  CIncrementalMemDataObject& out) {
    for (const auto& [key, entry] : to.entries_) {
        const Entry old = from.Find(key.GetString());
        // The name is never left out. Otherwise, if the target's list has changed since, the reader could not
        // tell whether the element at this position is still the same.
        const bool isName = to.nameKey_ == key;
        const bool isUnchanged = old && old->Equals(*entry);
        if (isUnchanged && !isName) continue;
        if (AreVersionsOfSameObject(old, entry)) {
            const Entry difference = CreateObjectEntry();
            CollectDifference(*old->object, *entry->object, *difference->object);
            out.entries_[key] = difference;
        } else {
            out.entries_[key] = entry;
        }
    }
    const bool isValueMissing = out.entries_.size() < to.entries_.size();
    const auto isIncremental = [](const auto& pair) {
        const CIncrementalMemDataObject* const nested = pair.second->object.get();
        return nested && nested->incremental_;
    };
    out.incremental_ = isValueMissing || std::any_of(out.entries_.begin(), out.entries_.end(), isIncremental);
}

} // namespace Ardel::Serialization
