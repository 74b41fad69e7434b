// Data streams that are XML documents, for example presets and settings files.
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

// How values are written, for example the number 1 under the key "a". Nested objects are child elements in
// all layouts. The plug-in's own files use Attributes.
enum class EXmlLayout {
    Attributes,   // a="1"
    Elements,     // <a>1</a>
    TypedElements // <INTEGER name="a">1</INTEGER>
};

// The data stream of one XML element, which it doesn't own. If the element is null, reading and writing
// return false.
class CXmlBaseDataObject : public virtual IReadWriteDataStream {
public:
    // `remainingData` is the number of characters that WriteData may still add to the whole document.
    CXmlBaseDataObject(pugi::xml_node_struct* element, EXmlLayout layout, size_t* remainingData);
    CXmlBaseDataObject(const CXmlBaseDataObject&) = delete;
    CXmlBaseDataObject& operator=(const CXmlBaseDataObject&) = delete;
    ~CXmlBaseDataObject() override;

    virtual bool HasKey(const char* key) const;
    virtual bool RemoveKey(const char* key);
    virtual void Clear();

    bool WriteObject(const char* key, const ISerialize& object) override;
    bool WriteData(const char* key, const void* data, int size) override; // false if the data is too large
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
    const char* FindText(const char* key) const; // null if there is none
    pugi::xml_node AppendChild(const char* key, const char* typeName);
    bool WriteText(const char* key, const char* text, const char* typeName);

    pugi::xml_node_struct* element_;
    const EXmlLayout layout_;
    size_t* const remainingData_;
    mutable std::unique_ptr<CIndex> index_; // created when the element turns out to have many values
};

// A complete document, and the data stream of its root element.
class CXmlDataObject : public CXmlBaseDataObject {
public:
    // `extraSize` is added to the maximum size of the text, for documents that contain much binary data.
    explicit CXmlDataObject(const char* rootName, EXmlLayout layout = EXmlLayout::Attributes,
                            size_t extraSize = 0);
    ~CXmlDataObject() override;

    // The root element may have any name. If these functions fail, this stream has no element, so that no
    // values can be read or written.
    bool LoadFile(const char* path);
    bool ReadFromString(const char* text, int length);
    bool ReadFromString(std::string text);

    // These return false if the document couldn't be read again, for example because it is too large. If
    // SaveFile fails, the old file remains unchanged.
    bool SaveFile(const char* path) const;
    bool WriteToString(Core::CCharString& text) const;
    bool WriteToString(std::string& text) const;

private:
    const size_t maxSize_;
    size_t remainingDataLength_;
    std::unique_ptr<pugi::xml_document> document_;
};

} // namespace Ardel::Serialization
