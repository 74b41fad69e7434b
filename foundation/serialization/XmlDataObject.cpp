/*
 * Stores typed values and nested objects as text in the elements of a pugixml document and reads
 * them back. Writing a key first removes its old value and then appends the new one. Lookups
 * search linearly at first and use an index in large elements. A nested object gets a temporary
 * stream for its child element, which shares the layout and the budget for binary data.
 * CXmlDataObject owns the document, so whatever replaces the document must also call SetElement.
 */
#include "foundation/serialization/XmlDataObject.h"

#include "foundation/core/Text.h"
#include "foundation/serialization/XmlText.h"
#include "foundation/system/Folders.h"
#include "platform/InputFile.h"

#include <pugixml.hpp>

#include <algorithm>
#include <limits>
#include <string_view>
#include <unordered_map>

namespace Ardel::Serialization {

namespace {

// An index only pays off for elements with more values than this.
constexpr int MaxLinearSearch = 16;

} // namespace

// Speeds up searching. The keys point to names in the document.
struct CXmlBaseDataObject::CIndex {
    std::unordered_map<std::string_view, pugi::xml_attribute> attributes;
    std::unordered_map<std::string_view, pugi::xml_node> children; // the first child with each key
};

CXmlBaseDataObject::CXmlBaseDataObject(pugi::xml_node_struct* element, EXmlLayout layout,
                                       size_t* remainingData)
    : element_(element), layout_(layout), remainingData_(remainingData) {}
CXmlBaseDataObject::~CXmlBaseDataObject() = default;

void CXmlBaseDataObject::SetElement(pugi::xml_node_struct* element) {
    element_ = element;
    index_.reset();
}

// Built on first use and kept until something is removed or the element changes. For duplicate
// names, `emplace` keeps the first entry, so the index finds the same value as the linear search.
// Even const methods can build it, so several threads mustn't read one stream at the same time.
CXmlBaseDataObject::CIndex& CXmlBaseDataObject::GetIndex() const {
    if (index_) return *index_;
    index_ = std::make_unique<CIndex>();
    const pugi::xml_node element(element_);
    for (const pugi::xml_attribute& attribute : element.attributes())
        index_->attributes.emplace(attribute.name(), attribute);
    for (const pugi::xml_node& child : element.children())
        if (child.type() == pugi::node_element) index_->children.emplace(GetKey(child), child);
    return *index_;
}

const char* CXmlBaseDataObject::GetKey(const pugi::xml_node& child) const {
    return layout_ == EXmlLayout::TypedElements ? child.attribute("name").value() : child.name();
}

bool CXmlBaseDataObject::HasKey(const char* key) const { return FindAttribute(key) || FindChild(key); }

// In the layout Attributes, a key can belong to a value's attribute or to a nested object's child
// element. Both are removed, so that a value can replace an object and vice versa.
bool CXmlBaseDataObject::RemoveKey(const char* key) {
    if (!element_) return false;
    pugi::xml_node element(element_);
    const pugi::xml_node child = FindChild(key);
    const pugi::xml_attribute attribute = FindAttribute(key);
    // A new key leaves the index intact, so writing many new keys doesn't rebuild it each time.
    if (!child && !attribute) return true;
    // The index refers to names that are about to be freed.
    index_.reset();
    if (attribute) element.remove_attribute(attribute);
    if (child) element.remove_child(child);
    return true;
}

void CXmlBaseDataObject::Clear() {
    if (!element_) return;
    index_.reset();
    pugi::xml_node element(element_);
    element.remove_children();
    // In the layout TypedElements, the attribute `name` is this element's own key in its parent
    // and must remain.
    if (layout_ == EXmlLayout::Attributes) element.remove_attributes();
}

pugi::xml_attribute CXmlBaseDataObject::FindAttribute(const char* key) const {
    if (layout_ != EXmlLayout::Attributes) return {};
    pugi::xml_attribute attribute = pugi::xml_node(element_).first_attribute();
    for (int i = 0; i < MaxLinearSearch && attribute; ++i, attribute = attribute.next_attribute())
        if (Core::AreStringsEqual(attribute.name(), key)) return attribute;
    // With 16 attributes, the loop has reached the end and `attribute` is null. With 17, the last
    // one is left over, and the index takes over.
    if (!attribute) return {}; // all have been searched
    const auto& all = GetIndex().attributes;
    const auto found = all.find(key);
    return found == all.end() ? pugi::xml_attribute() : found->second;
}

pugi::xml_node CXmlBaseDataObject::FindChild(const char* key) const {
    pugi::xml_node child = pugi::xml_node(element_).first_child();
    for (int i = 0; i < MaxLinearSearch && child; ++i, child = child.next_sibling())
        if (child.type() == pugi::node_element && Core::AreStringsEqual(GetKey(child), key)) return child;
    if (!child) return {}; // all have been searched
    const auto& all = GetIndex().children;
    const auto found = all.find(key);
    return found == all.end() ? pugi::xml_node() : found->second;
}

const char* CXmlBaseDataObject::FindText(const char* key) const {
    if (layout_ == EXmlLayout::Attributes) {
        const pugi::xml_attribute attribute = FindAttribute(key);
        return attribute ? attribute.value() : nullptr;
    }
    // A missing key needs no check, because a null node's first child is null, too.
    const pugi::xml_node text = FindChild(key).first_child();
    return text && text.type() != pugi::node_element ? text.value() : nullptr;
}

pugi::xml_node CXmlBaseDataObject::AppendChild(const char* key, const char* typeName) {
    const bool typed = layout_ == EXmlLayout::TypedElements;
    pugi::xml_node child = pugi::xml_node(element_).append_child(typed ? typeName : key);
    if (typed) child.append_attribute("name").set_value(key);
    // The attribute `name` must be set by now, because GetKey reads it. The index then refers to
    // the text in the document and not to `key`, which may be temporary.
    if (index_) index_->children.emplace(GetKey(child), child);
    return child;
}

bool CXmlBaseDataObject::WriteText(const char* key, const char* text, const char* typeName) {
    if (!element_) return false;
    RemoveKey(key);
    if (layout_ == EXmlLayout::Attributes) {
        pugi::xml_attribute attribute = pugi::xml_node(element_).append_attribute(key);
        attribute.set_value(text);
        if (index_) index_->attributes.emplace(attribute.name(), attribute);
    } else { // AppendChild updates the index itself
        AppendChild(key, typeName).append_child(pugi::node_pcdata).set_value(text);
    }
    return true;
}

bool CXmlBaseDataObject::WriteObject(const char* key, const ISerialize& object) {
    if (!element_) return false;
    RemoveKey(key);
    // The child is attached before the object writes itself, so it remains, perhaps incomplete, if
    // SerializeTo fails.
    CXmlBaseDataObject level(AppendChild(key, "OBJECT").internal_object(), layout_, remainingData_);
    return object.SerializeTo(level);
}

bool CXmlBaseDataObject::WriteData(const char* key, const void* data, int size) {
    // Base64 turns each started group of 3 bytes into 4 characters: 10 bytes give (10 + 2) / 3 * 4
    // = 16.
    const size_t base64Length = (static_cast<size_t>(size) + 2) / 3 * 4;
    // Replaced data still counts, because nothing is ever added back to the budget.
    if (base64Length > *remainingData_) {
        // Otherwise, the key would keep its previous data, and a reader would take that for the
        // current data.
        RemoveKey(key);
        return false;
    }
    *remainingData_ -= base64Length;
    return WriteText(key, Core::Base64Encode(data, size).GetString(), "DATA");
}
bool CXmlBaseDataObject::WriteString(const char* key, const char* text) {
    return WriteText(key, text ? text : "", "STRING");
}
bool CXmlBaseDataObject::WriteDouble(const char* key, double value) {
    return WriteText(key, Core::FormatDouble("%.20g", value).GetString(), "DOUBLE");
}
bool CXmlBaseDataObject::WriteFloat(const char* key, float value) {
    return WriteText(key, Core::FormatDouble("%.11g", value).GetString(), "FLOAT");
}
bool CXmlBaseDataObject::WriteInt(const char* key, int32_t value) {
    return WriteText(key, std::to_string(value).c_str(), "INTEGER");
}
bool CXmlBaseDataObject::WriteBool(const char* key, bool value) {
    return WriteText(key, value ? "1" : "0", "BOOL");
}

bool CXmlBaseDataObject::ReadObject(const char* key, IDeSerialize& object) const {
    const pugi::xml_node child = FindChild(key);
    return child &&
           object.DeSerializeFrom(CXmlBaseDataObject(child.internal_object(), layout_, remainingData_));
}

bool CXmlBaseDataObject::ReadData(const char* key, CByteBlock& data) const {
    // An empty element has no text either, so only HasKey can tell it from a missing key. If the
    // text can't be decoded, the block becomes empty, but the result is still true.
    if (!HasKey(key)) return false;
    if (!Core::Base64Decode(FindText(key), data)) data.clear();
    return true;
}
bool CXmlBaseDataObject::ReadString(const char* key, Core::CCharString& text) const {
    if (!HasKey(key)) return false;
    text = FindText(key);
    return true;
}
bool CXmlBaseDataObject::ReadDouble(const char* key, double& value) const {
    const char* text = FindText(key);
    if (text) Core::ParseDouble(text, value);
    return text;
}
bool CXmlBaseDataObject::ReadFloat(const char* key, float& value) const {
    constexpr double limit = std::numeric_limits<float>::max();
    double wide = 0;
    const char* text = FindText(key);
    // Converting a double beyond the range of float would be undefined behaviour. With the
    // clamping, a stored 1e300 becomes the greatest float, about 3.4e38.
    if (text && Core::ParseDouble(text, wide) > 0)
        value = static_cast<float>(std::clamp(wide, -limit, limit));
    return text;
}
bool CXmlBaseDataObject::ReadInt(const char* key, int32_t& value) const {
    const char* text = FindText(key);
    if (text) Core::ParseInt(text, value);
    return text;
}
bool CXmlBaseDataObject::ReadBool(const char* key, bool& value) const {
    int32_t number = -1; // remains if the text isn't a number
    if (!ReadInt(key, number)) return false;
    // Another number, for example 2, leaves the target unchanged, but the key still counts as
    // found.
    if (number == 0 || number == 1) value = number == 1;
    return true;
}

// In the layout Attributes, only objects are child elements. In the other layouts, texts are, too.
bool CXmlBaseDataObject::CopyTo(IWriteDataStream& writer) const {
    if (!element_) return false;
    const pugi::xml_node element(element_);
    bool ok = true;
    // An attribute doesn't record its type, so numbers are copied as strings, too. They can still
    // be read as numbers, because reading parses the text.
    if (layout_ == EXmlLayout::Attributes)
        for (const pugi::xml_attribute attribute : element.attributes())
            ok &= writer.WriteString(attribute.name(), attribute.value());
    for (const pugi::xml_node child : element.children()) {
        if (child.type() != pugi::node_element) continue;
        const pugi::xml_node first = child.first_child();
        // Except in the layout Attributes, an element without child nodes may be an empty text or an empty
        // object. It is copied as an object.
        const bool isText = layout_ != EXmlLayout::Attributes && first && first.type() != pugi::node_element;
        if (isText) {
            ok &= writer.WriteString(GetKey(child), first.value());
        } else {
            const CXmlBaseDataObject object(child.internal_object(), layout_, remainingData_);
            ok &= writer.WriteObject(GetKey(child), CStreamCopy(object));
        }
    }
    return ok;
}

// The base class only stores the address of `remainingDataLength_`, which isn't initialised yet at
// that point. The element stays null until the document exists.
CXmlDataObject::CXmlDataObject(const char* rootName, EXmlLayout layout, size_t extraSize)
    : CXmlBaseDataObject(nullptr, layout, &remainingDataLength_), maxSize_(MaxXmlSize + extraSize),
      remainingDataLength_(std::max(MaxXmlSize, extraSize)),
      document_(std::make_unique<pugi::xml_document>()) {
    SetElement(document_->append_child(rootName).internal_object());
}

CXmlDataObject::~CXmlDataObject() = default;

bool CXmlDataObject::ReadFromString(std::string text) {
    auto document = std::make_unique<pugi::xml_document>();
    const bool parsed = ParseXml(std::move(text), maxSize_, *document);
    // This must come before the old document is destroyed in the next line, because the element
    // and the index refer to it. After a failure, the null element makes later reads and writes
    // return false.
    SetElement(parsed ? document->document_element().internal_object() : nullptr);
    document_ = std::move(document);
    return parsed;
}

bool CXmlDataObject::LoadFile(const char* path) {
    std::string text;
    std::ifstream file = OpenInputFile(System::FindPathIgnoringCase(path).GetString());
    char block[1 << 16];
    while (text.size() <= maxSize_) { // ReadFromString refuses longer texts
        file.read(block, sizeof block);
        // The last block is usually incomplete, which puts the stream into a failed state although
        // bytes have arrived. So the count decides when to stop. A file that couldn't be opened
        // gives no bytes and thus an empty text.
        if (file.gcount() <= 0) break;
        text.append(block, static_cast<size_t>(file.gcount()));
    }
    if (file.bad()) text.clear(); // an incomplete text might be valid, but an empty one is refused
    return ReadFromString(std::move(text));
}

bool CXmlDataObject::ReadFromString(const char* text, int length) {
    return ReadFromString(text && length > 0 ? std::string(text, static_cast<size_t>(length))
                                             : std::string());
}

bool CXmlDataObject::SaveFile(const char* path) const {
    std::string text;
    // The file is only touched if printing succeeds. Indentation counts towards the limit, so a
    // document close to it may fit in WriteToString but not here.
    return PrintXml(*document_, true, maxSize_, text) &&
           System::WriteFileSafely(path, text.data(), text.size());
}

bool CXmlDataObject::WriteToString(Core::CCharString& text) const {
    // A separate string ensures that `text` only changes on success.
    std::string printed;
    if (!WriteToString(printed)) return false;
    text = printed.c_str();
    return true;
}

bool CXmlDataObject::WriteToString(std::string& text) const {
    return PrintXml(*document_, false, maxSize_, text);
}

} // namespace Ardel::Serialization
