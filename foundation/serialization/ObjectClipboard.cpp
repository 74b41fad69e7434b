#include "foundation/serialization/ObjectClipboard.h"

#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/XmlDataObject.h"

#include <cstring>
#include <string>
#include <string_view>

namespace Ardel::Serialization {

using Core::AreStringsEqual;
using Core::CCharString;

namespace {

constexpr std::string_view FormatPrefix = "_QuillonAudio_-[";
constexpr std::string_view CategoryEnd = "]-";

using CFormatsIterator = Containers::IConstValueIterator<const char*>;

// The type in a format name such as "_QuillonAudio_-[category]-type". Null if the name has another form or
// category. If `category` is null, any category will do.
const char* FindFormatType(std::string_view format, const char* category) {
    if (!format.starts_with(FormatPrefix)) return nullptr;
    const std::string_view rest = format.substr(FormatPrefix.size());
    const std::string_view expected =
        category ? std::string_view(category) : rest.substr(0, rest.find(CategoryEnd));
    if (!rest.starts_with(expected) || !rest.substr(expected.size()).starts_with(CategoryEnd)) return nullptr;
    return rest.data() + expected.size() + CategoryEnd.size();
}

// An iterator at the first matching format, or null. The iterator keeps the clipboard open.
std::unique_ptr<CFormatsIterator> FindFormat(System::IClipboard& clipboard, const char* interfaceId,
                                             const char* category) {
    auto formats = clipboard.CreateFormatsIterator();
    if (!formats) return nullptr;
    for (formats->First(); !formats->IsDone(); formats->Next()) {
        const char* const type = FindFormatType(formats->GetCurrent(), category);
        if (!type) continue;
        const bool hasInterface =
            !interfaceId || AreStringsEqual(type, interfaceId) || Runtime::IsRegistered(type, interfaceId);
        if (hasInterface) return formats;
    }
    return nullptr;
}

bool ReadDocument(System::IClipboard& clipboard, const char* format, CXmlDataObject& document) {
    const auto buffer = clipboard.GetData(format);
    const auto* text = buffer ? static_cast<const char*>(buffer->GetData()) : nullptr;
    if (!text || buffer->GetSize() <= 0) return false;
    // The text may come from another program, and lack a terminating zero.
    const size_t length = strnlen(text, static_cast<size_t>(buffer->GetSize()));
    return document.ReadFromString(text, static_cast<int>(length));
}

CCharString ReadDataType(System::IClipboard& clipboard, const char* format) {
    CXmlDataObject document("Root");
    CCharString type;
    if (ReadDocument(clipboard, format, document)) document.ReadString("DataType", type);
    return type;
}

bool CopyObject(System::IClipboard& clipboard, const ISerialize& object, const char* dataType,
                const char* formatType, const char* category) {
    std::string format(FormatPrefix);
    if (category) format += category;
    format += CategoryEnd;
    if (formatType) format += formatType;

    CXmlDataObject document("ClipboardData");
    CCharString text;
    return (!dataType || document.WriteString("DataType", dataType)) &&
           document.WriteObject("Data", object) && document.WriteToString(text) &&
           clipboard.SetData(text.GetString(), text.GetLength() + 1, format.c_str()); // with the final zero
}

} // namespace

bool CObjectClipboard::Copy(const ISerialize& object, const char* formatType, const char* category) {
    return CopyObject(*clipboard_, object, nullptr, formatType, category);
}

bool CObjectClipboard::CopyTyped(const ITypeSerializable& type, const ISerialize& object,
                                 const char* formatType, const char* category) {
    const char* const dataType = type.GetTypeId();
    return CopyObject(*clipboard_, object, dataType, formatType ? formatType : dataType, category);
}

bool CObjectClipboard::IsAvailable(const char* interfaceId, const char* category) {
    return FindFormat(*clipboard_, interfaceId, category) != nullptr;
}

bool CObjectClipboard::CanCreate(const char* interfaceId, const char* category) {
    const auto format = interfaceId ? FindFormat(*clipboard_, interfaceId, category) : nullptr;
    if (!format) return false;
    return Runtime::IsRegistered(FindFormatType(format->GetCurrent(), category), interfaceId) ||
           Runtime::IsRegistered(ReadDataType(*clipboard_, format->GetCurrent()).GetString(), interfaceId);
}

bool CObjectClipboard::Paste(IDeSerialize& target, const char* interfaceId, const char* category) {
    const auto format = FindFormat(*clipboard_, interfaceId, category);
    CXmlDataObject document("Root");
    return format && ReadDocument(*clipboard_, format->GetCurrent(), document) &&
           document.ReadObject("Data", target);
}

void* CObjectClipboard::CreateFromClipboard(const char* interfaceId, const char* category) {
    const auto format = interfaceId ? FindFormat(*clipboard_, interfaceId, category) : nullptr;
    if (!format) return nullptr;
    const CCharString type = ReadDataType(*clipboard_, format->GetCurrent());
    return type.IsEmpty() ? nullptr : Runtime::CreateObject(type.GetString(), interfaceId);
}

} // namespace Ardel::Serialization
