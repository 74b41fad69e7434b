#include "SkinEngine/parser/XmlReader.h"

#include "platform/Encoding.h"
#include "platform/Text.h"

#define XML_DTD // makes expat.h declare the functions that limit entities
#include <expat.h>

#include <algorithm>
#include <climits>
#include <exception>
#include <new>
#include <optional>

namespace Ardel::AppEngine {

namespace {

// Entities that contain each other can expand to billions of characters. They can also overflow the stack,
// because the library calls itself for each level. These limits are far above what skins need.
constexpr size_t MaxEntityLength = 4096;
// The total length of all entities, counted each time one is used.
constexpr size_t MaxExpandedText = 10000 * MaxEntityLength;
// A single file could contain more of them, but files that include each other need their stack space at the
// same time.
constexpr int MaxEntitiesWithReferences = 64;

constexpr char NameSeparator = '\f'; // can't occur in an XML document

struct CDocumentError { // thrown if a document can't be read
    std::string text;
};

bool IsUtf8(std::string_view text) { return WideCharToMultiByte(MultiByteToWideChar(text)) == text; }

// For documents that declare an encoding that the library doesn't know. Returns null if the document isn't
// in this encoding, or if it can't be converted.
std::optional<std::string> ConvertDocument(std::string_view document, const std::string& encoding) {
    // If a text has other characters than those of ASCII and is valid UTF-8, it is UTF-8, whatever it
    // declares.
    const bool isAscii = std::ranges::none_of(document, [](char c) { return c < 0; });
    if (!isAscii && IsUtf8(document)) return std::nullopt;
    // Some programs write the byte order mark of UTF-8 into files in other encodings, too.
    constexpr std::string_view mark = "\uFEFF";
    if (document.starts_with(mark)) document.remove_prefix(mark.size());
    auto converted = ConvertToUtf8(document, encoding);
    // If the document isn't in this encoding, the conversion may even garble the declaration: for example, if
    // "UCS-2" is declared in a file that was saved as UTF-8.
    const bool isGarbled = converted && !converted->starts_with("<?xml");
    return isGarbled ? std::nullopt : converted;
}

// Whether an entity's text refers to other entities. Predefined entities such as "&amp;" are ignored, because
// they can't contain others.
bool RefersToEntities(std::string_view text) {
    for (size_t start = text.find('&'); start != text.npos; start = text.find('&', start + 1)) {
        constexpr std::string_view predefined[] = {"&amp;", "&lt;", "&gt;", "&quot;", "&apos;"};
        const auto isHere = [reference = text.substr(start)](std::string_view entity) {
            return reference.starts_with(entity);
        };
        if (std::none_of(std::begin(predefined), std::end(predefined), isHere)) return true;
    }
    return false;
}

// The library returns "name", "URI name" or "URI name prefix", with NameSeparator instead of the blanks.
std::string GetQualifiedName(std::string_view name) {
    const size_t uriEnd = name.find(NameSeparator);
    if (uriEnd != std::string_view::npos) name.remove_prefix(uriEnd + 1);
    const size_t nameEnd = name.find(NameSeparator);
    if (nameEnd == std::string_view::npos) return std::string(name);
    return std::string(name.substr(nameEnd + 1)) + ':' + std::string(name.substr(0, nameEnd));
}

} // namespace

class CXmlReader::CDocumentParser {
public:
    // If `encoding` is null, the one that the document declares is used.
    CDocumentParser(const CXmlReader& reader, const char* encoding)
        : reader_(reader), parser_(XML_ParserCreateNS(encoding, NameSeparator), XML_ParserFree) {
        if (!parser_) throw std::bad_alloc();
        const XML_Parser parser = parser_.get();
        XML_SetUserData(parser, this);
        constexpr int withPrefixes = 1;
        XML_SetReturnNSTriplet(parser, withPrefixes);
        XML_SetElementHandler(parser, Call<&CDocumentParser::OnStartElement>,
                              Call<&CDocumentParser::OnEndElement>);
        XML_SetEntityDeclHandler(parser, Call<&CDocumentParser::OnEntityDeclaration>);
        XML_SetSkippedEntityHandler(parser, Call<&CDocumentParser::RefuseParameterEntity>);
        XML_SetExternalEntityRefHandler(parser, OnExternalEntity);
        // Otherwise, the library would ignore parameter entities, and all declarations after them.
        XML_SetParamEntityParsing(parser, XML_PARAM_ENTITY_PARSING_ALWAYS);
        XML_SetUnknownEncodingHandler(parser, OnUnknownEncoding, this);
    }

    XML_Error Parse(std::string_view document) {
        if (document.size() > INT_MAX) return XML_ERROR_NO_MEMORY;
        // The library counts the document and the expanded entities together.
        XML_SetBillionLaughsAttackProtectionActivationThreshold(parser_.get(),
                                                                document.size() + MaxExpandedText);
        // From the threshold on, the library refuses a document that has grown by more than this factor. With
        // 1, every document that reaches the threshold is refused.
        constexpr float notExpanded = 1;
        XML_SetBillionLaughsAttackProtectionMaximumAmplification(parser_.get(), notExpanded);
        constexpr int isComplete = 1;
        XML_Parse(parser_.get(), document.data(), static_cast<int>(document.size()), isComplete);
        if (exception_) std::rethrow_exception(exception_);
        return XML_GetErrorCode(parser_.get());
    }

    // The declared encoding after XML_ERROR_UNKNOWN_ENCODING.
    const std::string& GetUnknownEncoding() const { return unknownEncoding_; }

    std::string DescribeError(XML_Error error) const {
        const bool isEndMissing =
            !openElements_.empty() && (error == XML_ERROR_TAG_MISMATCH || error == XML_ERROR_NO_ELEMENTS);
        const std::string text =
            isEndMissing ? "'" + openElements_.back() + "' is not closed" : XML_ErrorString(error);
        return text + " in column " + std::to_string(GetColumn());
    }

    // Newer versions of Expat warn about these two functions, but older ones don't have their replacements.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
    int GetLine() const { return static_cast<int>(XML_GetCurrentLineNumber(parser_.get())); }
    int GetColumn() const { return static_cast<int>(XML_GetCurrentColumnNumber(parser_.get())) + 1; }
#pragma GCC diagnostic pop

private:
    // Calls a member function for the library. An exception must not pass through the library, which is
    // written in C. It is therefore kept, the library is stopped, and Parse throws the exception again.
    template <auto Function, class... Args>
    static void Call(void* self, Args... args) {
        auto& parser = *static_cast<CDocumentParser*>(self);
        // After XML_StopParser, the library still reports the end of an empty element.
        if (parser.exception_) return;
        try {
            (parser.*Function)(args...);
        } catch (...) {
            parser.exception_ = std::current_exception();
            constexpr XML_Bool canResume = false;
            XML_StopParser(parser.parser_.get(), canResume);
        }
    }

    static int OnUnknownEncoding(void* self, const char* name, XML_Encoding*) {
        Call<&CDocumentParser::KeepUnknownEncoding>(self, name);
        return XML_STATUS_ERROR;
    }
    void KeepUnknownEncoding(const char* name) { unknownEncoding_ = name; }

    void OnStartElement(const char* name, const char** attributes) {
        Containers::CNamedAttributes converted;
        for (; *attributes; attributes += 2)
            converted.SetAttribute(GetQualifiedName(attributes[0]).c_str(), attributes[1]);
        openElements_.push_back(GetQualifiedName(name));
        reader_.elements_.StartElement(openElements_.back().c_str(), converted);
    }
    void OnEndElement(const char*) {
        const std::string name = std::move(openElements_.back());
        openElements_.pop_back();
        reader_.elements_.EndElement(name.c_str());
    }

    void OnEntityDeclaration(const char* name, int isParameter, const char* text, int length, const char*,
                             const char*, const char*, const char*) {
        RefuseParameterEntity(name, isParameter);
        const std::string_view value(text, length); // empty if the entity is external
        if (MultiByteToWideChar(value).size() > MaxEntityLength)
            throw CDocumentError{"entity is too long: '" + std::string(name) + "'"};
        if (RefersToEntities(value) && ++entitiesWithReferences_ > MaxEntitiesWithReferences)
            throw CDocumentError{"too many entities refer to others"};
    }
    void RefuseParameterEntity(const char* name, int isParameter) {
        if (isParameter)
            throw CDocumentError{"parameter entities are not supported: '%" + std::string(name) + "'"};
    }

    static int OnExternalEntity(XML_Parser parser, const char* context, const char*, const char* systemId,
                                const char*) {
        const bool isDtd = !context;
        if (!isDtd) Call<&CDocumentParser::ReportExternalEntity>(XML_GetUserData(parser), systemId);
        return XML_STATUS_OK; // continue without the entity
    }
    void ReportExternalEntity(const char* systemId) {
        reader_.onProblem_(EXmlProblem::Error, GetLine(),
                           ("external entities are not read: '" + std::string(systemId) + "'").c_str());
    }

    const CXmlReader& reader_;
    const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser_;
    std::exception_ptr exception_; // thrown by a function that the library has called
    std::string unknownEncoding_;
    int entitiesWithReferences_ = 0;
    std::vector<std::string> openElements_;
};

CXmlReader::CXmlReader(IParserElementHandler& elements, ProblemHandler onProblem)
    : elements_(elements), onProblem_(std::move(onProblem)) {}
CXmlReader::~CXmlReader() = default;

void CXmlReader::Read(std::string_view document) {
    const auto parse = [&](std::string_view text, const char* encoding) {
        parser_ = std::make_unique<CDocumentParser>(*this, encoding);
        return parser_->Parse(text);
    };
    std::optional<std::string> converted; // used by the parser until the end of this function
    try {
        constexpr const char* declaredEncoding = nullptr;
        XML_Error error = parse(document, declaredEncoding);
        if (error == XML_ERROR_UNKNOWN_ENCODING) {
            // If the document can't be converted and isn't UTF-8 either, this error is reported below.
            converted = ConvertDocument(document, parser_->GetUnknownEncoding());
            if (converted)
                error = parse(*converted, "UTF-8");
            else if (IsUtf8(document))
                error = parse(document, "UTF-8");
        } else if (error == XML_ERROR_INCORRECT_ENCODING && IsUtf8(document)) {
            // The document declares "UTF-16", for example, but is UTF-8. Some programs write such files.
            onProblem_(EXmlProblem::Warning, GetLine(), XML_ErrorString(error));
            error = parse(document, "UTF-8");
        }
        if (error == XML_ERROR_NO_MEMORY) throw std::bad_alloc();
        if (error == XML_ERROR_AMPLIFICATION_LIMIT_BREACH) throw CDocumentError{"entities expand too far"};
        if (error != XML_ERROR_NONE) throw CDocumentError{parser_->DescribeError(error)};
    } catch (const CDocumentError& error) {
        onProblem_(EXmlProblem::FatalError, GetLine(), error.text.c_str());
    } catch (const std::bad_alloc&) {
        onProblem_(EXmlProblem::OutOfMemory, 0, "");
    } catch (...) {
        onProblem_(EXmlProblem::Internal, 0, "");
    }
    parser_ = nullptr;
}

int CXmlReader::GetLine() const { return parser_ ? parser_->GetLine() : 0; }
int CXmlReader::GetColumn() const { return parser_ ? parser_->GetColumn() : 0; }

} // namespace Ardel::AppEngine
