#include "foundation/serialization/XmlDataObject.h"

#include "foundation/core/Text.h"
#include "foundation/serialization/XmlText.h"
#include "foundation/system/Folders.h"

#include <tinyxml.h>

#include <algorithm>
#include <fstream>
#include <limits>

namespace Ardel::Serialization {

bool CXmlBaseDataObject::HasKey(const char* key) const {
    if (!element_) return false;
    return (layout_ == EXmlLayout::Attributes && element_->Attribute(key)) || FindChild(key);
}

bool CXmlBaseDataObject::RemoveKey(const char* key) {
    if (!element_) return false;
    if (layout_ == EXmlLayout::Attributes) element_->RemoveAttribute(key);
    if (TiXmlElement* child = FindChild(key)) element_->RemoveChild(child);
    return true;
}

void CXmlBaseDataObject::Clear() {
    if (!element_) return;
    element_->Clear();
    if (layout_ != EXmlLayout::Attributes) return;
    while (const TiXmlAttribute* attribute = element_->FirstAttribute())
        element_->RemoveAttribute(attribute->Name());
}

TiXmlElement* CXmlBaseDataObject::FindChild(const char* key) const {
    if (!element_) return nullptr;
    if (layout_ != EXmlLayout::TypedElements) return element_->FirstChildElement(key);
    TiXmlElement* child = element_->FirstChildElement();
    while (child && !Core::AreStringsEqual(child->Attribute("name"), key))
        child = child->NextSiblingElement();
    return child;
}

const char* CXmlBaseDataObject::FindText(const char* key) const {
    if (!element_) return nullptr;
    if (layout_ == EXmlLayout::Attributes) return element_->Attribute(key);
    const TiXmlElement* child = FindChild(key);
    return child ? child->GetText() : nullptr;
}

TiXmlElement* CXmlBaseDataObject::AppendChild(const char* key, const char* typeName) {
    const bool typed = layout_ == EXmlLayout::TypedElements;
    auto* child = new TiXmlElement(typed ? typeName : key);
    if (typed) child->SetAttribute("name", key);
    element_->LinkEndChild(child);
    return child;
}

bool CXmlBaseDataObject::WriteText(const char* key, const char* text, const char* typeName) {
    if (!RemoveKey(key)) return false;
    if (layout_ == EXmlLayout::Attributes)
        element_->SetAttribute(key, text);
    else
        AppendChild(key, typeName)->LinkEndChild(new TiXmlText(text));
    return true;
}

bool CXmlBaseDataObject::WriteObject(const char* key, const ISerialize& object) {
    if (!RemoveKey(key)) return false;
    CXmlBaseDataObject level(AppendChild(key, "OBJECT"), layout_);
    return object.SerializeTo(level);
}

bool CXmlBaseDataObject::WriteData(const char* key, const void* data, int size) {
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
    TiXmlElement* child = FindChild(key);
    return child && object.DeSerializeFrom(CXmlBaseDataObject(child, layout_));
}

bool CXmlBaseDataObject::ReadData(const char* key, CByteBlock& data) const {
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
    int32_t number = -1;
    if (!ReadInt(key, number)) return false;
    if (number == 0 || number == 1) value = number == 1;
    return true;
}

CXmlDataObject::CXmlDataObject(const char* rootName, EXmlLayout layout)
    : CXmlBaseDataObject(nullptr, layout), document_(std::make_unique<TiXmlDocument>()) {
    document_->LinkEndChild(new TiXmlDeclaration("1.0", "utf-8", ""));
    SetElement(document_->LinkEndChild(new TiXmlElement(rootName))->ToElement());
}

CXmlDataObject::~CXmlDataObject() = default;

bool CXmlDataObject::Parse(std::string text) {
    auto document = std::make_unique<TiXmlDocument>();
    const bool parsed = ParseXml(std::move(text), *document);
    SetElement(parsed ? document->FirstChildElement() : nullptr);
    document_ = std::move(document);
    return parsed;
}

bool CXmlDataObject::LoadFile(const char* path) {
    std::string text;
    std::ifstream file(System::FindPath(path).GetString(), std::ios::binary);
    char block[1 << 16];
    while (text.size() <= MaxXmlSize && (file.read(block, sizeof block), file.gcount() > 0))
        text.append(block, static_cast<size_t>(file.gcount()));
    return Parse(file.bad() ? std::string() : std::move(text));
}

bool CXmlDataObject::ReadFromString(const char* text, int length) {
    return Parse(text && length > 0 ? std::string(text, static_cast<size_t>(length)) : std::string());
}

bool CXmlDataObject::SaveFile(const char* path) const {
    const std::string text = PrintXml(*document_, true);
    return System::WriteFileSafely(path, text.data(), text.size());
}

bool CXmlDataObject::WriteToString(Core::CCharString& text) const {
    text = PrintXml(*document_, false).c_str();
    return true;
}

} // namespace Ardel::Serialization
