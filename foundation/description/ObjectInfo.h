// The base of all descriptions (classes named ...Info): a name, an explanation for the user, and an event
// that is notified when the description changes.
#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Event.h"

namespace Ardel::DataModel {

class IConstObjectInfo {
public:
    virtual const char* GetName() const = 0;
    virtual const char* GetDescription() const = 0;
    // Const, so that code with read-only access to a description can still listen for changes.
    virtual Core::IEventProvider& GetInfoChangedEvent() const = 0;
    virtual ~IConstObjectInfo() = default;
};

class IObjectInfo : public virtual IConstObjectInfo {
public:
    virtual void SetName(const char* name) = 0;
    virtual void SetDescription(const char* description) = 0;
};

// Setting a text notifies listeners even if the text is the same. Listeners aren't copied. Text is
// CCharString, or COptionalText if null must remain null.
template <class Text>
class TNamedInfo : public virtual IObjectInfo {
public:
    TNamedInfo(const char* name, const char* description) : name_(name), description_(description) {}
    TNamedInfo(const TNamedInfo& other) : name_(other.name_), description_(other.description_) {}
    // Assignable derived classes define their own operator= through CopyFrom, so that an
    // assignment notifies listeners.
    TNamedInfo& operator=(const TNamedInfo&) = delete;

    const char* GetName() const override { return name_.GetString(); }
    const char* GetDescription() const override { return description_.GetString(); }
    Core::IEventProvider& GetInfoChangedEvent() const override { return changed_; }
    void SetName(const char* name) override { Set(name_, name); }
    void SetDescription(const char* description) override { Set(description_, description); }

protected:
    // Serves the texts of derived classes too, such as a parameter's unit. The text is stored
    // first, so listeners already read the new one.
    void Set(Text& field, const char* text) {
        field = text;
        NotifyInfoChanged();
    }
    // Doesn't notify, so a CopyFrom can fill its remaining fields first and then call
    // NotifyInfoChanged once.
    void CopyTexts(const IConstObjectInfo& other) {
        name_ = other.GetName();
        description_ = other.GetDescription();
    }
    void NotifyInfoChanged() { changed_.Notify(); }

private:
    // Mutable because GetInfoChangedEvent is const but hands out a reference through which
    // listeners are added.
    mutable Core::CEventProvider changed_;
    Text name_;
    Text description_;
};

// The texts are CCharStrings, so a null name or description becomes empty.
class CObjectInfo : public TNamedInfo<Core::CCharString> {
public:
    explicit CObjectInfo(const char* name = nullptr, const char* description = nullptr)
        : TNamedInfo(name, description) {}
    CObjectInfo(const CObjectInfo& other) = default;
    CObjectInfo& operator=(const CObjectInfo& other) {
        // The qualified call skips virtual dispatch, so just the name and description are assigned
        // even if a derived class overrides CopyFrom.
        if (this != &other) CObjectInfo::CopyFrom(other);
        return *this;
    }

    // CStringInfo and CCustomPropertyInfo add overloads for their own interfaces instead of
    // overriding this, so the argument's static type decides whether the default value is copied
    // too.
    virtual void CopyFrom(const IConstObjectInfo& other); // notifies listeners once
};

} // namespace Ardel::DataModel

namespace Ardel::DataModel::Objects {

class IConstStringInfo : public virtual IConstObjectInfo {
public:
    virtual const char* GetDefaultValue() const = 0;
};

class CStringInfo : public CObjectInfo, public virtual IConstStringInfo {
public:
    explicit CStringInfo(const char* name = nullptr, const char* description = nullptr,
                         const char* text = nullptr)
        : CObjectInfo(name, description), default_(text) {}
    explicit CStringInfo(const IConstStringInfo& other)
        : CStringInfo(other.GetName(), other.GetDescription(), other.GetDefaultValue()) {}
    CStringInfo(const CStringInfo& other) = default;
    CStringInfo& operator=(const CStringInfo& other) {
        // The cast selects the overload that copies the default text as well.
        if (this != &other) CopyFrom(static_cast<const IConstStringInfo&>(other));
        return *this;
    }

    const char* GetDefaultValue() const override { return default_.GetString(); }
    void SetDefaultValue(const char* text) { Set(default_, text); }
    using CObjectInfo::CopyFrom; // doesn't copy the default value
    // Copies the default text along with the name and description, then notifies listeners once.
    void CopyFrom(const IConstStringInfo& other);

private:
    Core::CCharString default_;
};

} // namespace Ardel::DataModel::Objects
