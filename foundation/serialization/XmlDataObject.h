// The system's persistent format: the stream interfaces over an XML document.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <memory>
#include <string>

namespace pugi {
class xml_attribute;
class xml_document;
class xml_node;
struct xml_node_struct;
} // namespace pugi

namespace Ardel::Serialization {

// How keys map to XML. Everything the system writes uses attributes: values are
// attributes, nested objects child elements.
enum class EXmlLayout { Attributes, Elements, TypedElements };

// One level: one element, which it does not own. Without an element every read and write
// answers false.
class CXmlBaseDataObject : public virtual IReadWriteDataStream {
public:
    // The room for blocks of data is shared by all levels of a document.
    CXmlBaseDataObject(pugi::xml_node_struct* element, EXmlLayout layout, size_t* dataRoom);
    CXmlBaseDataObject(const CXmlBaseDataObject&) = delete;
    CXmlBaseDataObject& operator=(const CXmlBaseDataObject&) = delete;
    ~CXmlBaseDataObject() override;

    virtual bool HasKey(const char* key) const;
    virtual bool RemoveKey(const char* key);
    virtual void Clear();

    bool WriteObject(const char* key, const ISerialize& object) override;
    bool WriteData(const char* key, const void* data, int size) override; // false where it has no room
    bool WriteString(const char* key, const char* text) override;
    bool WriteDouble(const char* key, double value) override;
    bool WriteFloat(const char* key, float value) override;
    bool WriteInt(const char* key, int32_t value) override;
    bool WriteBool(const char* key, bool value) override;

    bool IsIncremental() const override { return false; }
    bool ReadObject(const char* key, IDeSerialize& object) const override;
    bool CopyTo(IWriteDataStream& writer) const override;
    bool ReadData(const char* key, CByteBlock& data) const override;
    bool ReadString(const char* key, Core::CCharString& text) const override;
    bool ReadDouble(const char* key, double& value) const override;
    bool ReadFloat(const char* key, float& value) const override;
    bool ReadInt(const char* key, int32_t& value) const override;
    bool ReadBool(const char* key, bool& value) const override;

protected:
    void SetElement(pugi::xml_node_struct* element);

private:
    struct CIndex;

    CIndex& GetIndex() const;
    const char* GetKey(const pugi::xml_node& child) const;
    pugi::xml_attribute FindAttribute(const char* key) const;
    pugi::xml_node FindChild(const char* key) const;
    const char* FindText(const char* key) const; // null when there is none
    pugi::xml_node AppendChild(const char* key, const char* typeName);
    bool WriteText(const char* key, const char* text, const char* typeName);

    pugi::xml_node_struct* element_;
    const EXmlLayout layout_;
    size_t* const dataRoom_;                // bytes of text
    mutable std::unique_ptr<CIndex> index_; // of a level with many values, from the first search on
};

// A whole document and the level of its root element.
class CXmlDataObject : public CXmlBaseDataObject {
public:
    // Blocks of data may take so many bytes of text more than documents usually have.
    explicit CXmlDataObject(const char* rootName, EXmlLayout layout = EXmlLayout::Attributes,
                            size_t moreData = 0);
    ~CXmlDataObject() override;

    // After a failure there is no element. The root's name is not compared with anything.
    bool LoadFile(const char* path);
    bool ReadFromString(const char* text, int length);
    bool ReadFromString(std::string text);

    // False also for what could not be read again. The old file stays until the new one is wholly
    // written.
    bool SaveFile(const char* path) const;
    bool WriteToString(Core::CCharString& text) const;
    bool WriteToString(std::string& text) const;

private:
    const size_t maxSize_;
    size_t dataRoomLeft_;
    std::unique_ptr<pugi::xml_document> document_;
};

} // namespace Ardel::Serialization
