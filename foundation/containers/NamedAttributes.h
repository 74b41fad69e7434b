// Names with text values, like the attributes of one XML element.
#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/containers/StringMap.h"

#include <memory>

namespace Ardel::Containers {

class IConstNamedAttributes : public virtual IConstCount {
public:
    virtual const char* GetAttribute(const char* name) const = 0; // null if there is no such attribute
    // Both iterators visit the entries in the same, unspecified order.
    virtual std::unique_ptr<IConstValueIterator<const char*>> CreateNamesIterator() const = 0;
    virtual std::unique_ptr<IConstValueIterator<const char*>> CreateValuesIterator() const = 0;
};

class INamedAttributes : public virtual IConstNamedAttributes {
public:
    virtual void SetAttribute(const char* name, const char* value) = 0;
    virtual void RemoveAttribute(const char* name) = 0;
    virtual void Clear() = 0;
};

class CNamedAttributes : public virtual INamedAttributes {
public:
    CNamedAttributes() = default;
    CNamedAttributes(const CNamedAttributes& other)
        : CNamedAttributes(static_cast<const IConstNamedAttributes&>(other)) {}
    explicit CNamedAttributes(const IConstNamedAttributes& other) { CopyFrom(other); }
    CNamedAttributes& operator=(const CNamedAttributes& other) {
        if (this != &other) CopyFrom(other);
        return *this;
    }

    int32_t GetCount() const override { return static_cast<int32_t>(attributes_.size()); }
    const char* GetAttribute(const char* name) const override;
    std::unique_ptr<IConstValueIterator<const char*>> CreateNamesIterator() const override;
    std::unique_ptr<IConstValueIterator<const char*>> CreateValuesIterator() const override;
    void SetAttribute(const char* name, const char* value) override;
    void RemoveAttribute(const char* name) override;
    void Clear() override { attributes_.clear(); }
    void CopyFrom(const IConstNamedAttributes& source);

private:
    TStringMap<Core::CCharString> attributes_;
};

} // namespace Ardel::Containers
