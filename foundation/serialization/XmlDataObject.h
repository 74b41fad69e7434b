// The system's persistent format: the stream interfaces over an XML document.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <memory>
#include <string>

class TiXmlDocument;
class TiXmlElement;

namespace Ardel::Serialization {

// How keys map to XML. Everything the system writes uses attributes: values are
// attributes, nested objects child elements.
enum class EXmlLayout { Attributes, Elements, TypedElements };

// One level: one element, which it does not own. Without an element every read and write
// answers false.
class CXmlBaseDataObject : public virtual IReadWriteDataStream {
public:
    CXmlBaseDataObject(TiXmlElement* element, EXmlLayout layout) : element_(element), layout_(layout) {}

    virtual bool HasKey(const char* key) const;
    virtual bool RemoveKey(const char* key);
    virtual void Clear();

    bool WriteObject(const char* key, const ISerialize& object) override;
    bool WriteData(const char* key, const void* data, int size) override;
    bool WriteString(const char* key, const char* text) override;
    bool WriteDouble(const char* key, double value) override;
    bool WriteFloat(const char* key, float value) override;
    bool WriteInt(const char* key, int32_t value) override;
    bool WriteBool(const char* key, bool value) override;

    bool IsIncremental() const override { return false; }
    bool ReadObject(const char* key, IDeSerialize& object) const override;
    bool ReadData(const char* key, CByteBlock& data) const override;
    bool ReadString(const char* key, Core::CCharString& text) const override;
    bool ReadDouble(const char* key, double& value) const override;
    bool ReadFloat(const char* key, float& value) const override;
    bool ReadInt(const char* key, int32_t& value) const override;
    bool ReadBool(const char* key, bool& value) const override;

protected:
    void SetElement(TiXmlElement* element) { element_ = element; }

private:
    TiXmlElement* FindChild(const char* key) const;
    const char* FindText(const char* key) const; // null when there is none
    TiXmlElement* AppendChild(const char* key, const char* typeName);
    bool WriteText(const char* key, const char* text, const char* typeName);

    TiXmlElement* element_;
    EXmlLayout layout_;
};

// A whole document and the level of its root element.
class CXmlDataObject : public CXmlBaseDataObject {
public:
    explicit CXmlDataObject(const char* rootName, EXmlLayout layout = EXmlLayout::Attributes);
    ~CXmlDataObject() override;

    // After a failure there is no element. The root's name is not compared with anything.
    bool LoadFile(const char* path);
    bool ReadFromString(const char* text, int length);

    // The old file stays until the new one is wholly written.
    bool SaveFile(const char* path) const;
    bool WriteToString(Core::CCharString& text) const;

private:
    bool Parse(std::string text);

    std::unique_ptr<TiXmlDocument> document_;
};

} // namespace Ardel::Serialization
