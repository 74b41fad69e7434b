#include "foundation/containers/NamedAttributes.h"

#include "foundation/containers/Iterators.h"

namespace Ardel::Containers {

const char* CNamedAttributes::GetAttribute(const char* name) const {
    if (!name) return nullptr;
    const auto found = attributes_.find(name);
    return found == attributes_.end() ? nullptr : found->second.GetString();
}

std::unique_ptr<IConstValueIterator<const char*>> CNamedAttributes::CreateNamesIterator() const {
    using Names = TStdConstValueIterator<const char*, decltype(attributes_), CFirstAdapt>;
    return std::make_unique<Names>(attributes_);
}

std::unique_ptr<IConstValueIterator<const char*>> CNamedAttributes::CreateValuesIterator() const {
    using Values = TStdConstValueIterator<const char*, decltype(attributes_), CSecondAdapt>;
    return std::make_unique<Values>(attributes_);
}

void CNamedAttributes::SetAttribute(const char* name, const char* value) {
    if (!name || !*name) return;
    const auto found = attributes_.find(name);
    if (found != attributes_.end())
        found->second = value;
    else
        attributes_.emplace(name, value);
}

void CNamedAttributes::RemoveAttribute(const char* name) {
    if (!name) return;
    const auto found = attributes_.find(name);
    if (found != attributes_.end()) attributes_.erase(found);
}

void CNamedAttributes::CopyFrom(const IConstNamedAttributes& source) {
    if (&source == this) return;
    Clear();
    const auto names = source.CreateNamesIterator();
    const auto values = source.CreateValuesIterator();
    for (names->First(), values->First(); !names->IsDone() && !values->IsDone();
         names->Next(), values->Next())
        SetAttribute(names->GetCurrent(), values->GetCurrent());
}

} // namespace Ardel::Containers
