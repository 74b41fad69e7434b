#include "SkinEngine/parser/XmlReader.h"

#include "platform/Text.h"

#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax/InputSource.hpp>
#include <xercesc/sax/Locator.hpp>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/BinMemInputStream.hpp>
#include <xercesc/util/OutOfMemoryException.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/SecurityManager.hpp>
#include <xercesc/util/XMLString.hpp>
#include <xercesc/util/XMLUni.hpp>

#include <algorithm>

namespace Ardel::AppEngine {

namespace {

// Entities that contain each other can expand to billions of characters. No skin needs as many as this.
constexpr XMLSize_t MaxEntityExpansions = 10000;
constexpr XMLSize_t MaxEntityLength = 4096;

struct CDocumentRefused {}; // thrown after the reason has been reported

// Several plug-ins in a process share the XML library, but its Initialize and Terminate are not thread-safe.
// They are therefore called by a global object: it is created and destroyed while the loader of shared
// libraries holds its lock, the only one that all plug-ins have in common.
class CXmlLibrary {
public:
    CXmlLibrary() {
        try {
            xercesc::XMLPlatformUtils::Initialize("en_US");
            ready_ = true;
        } catch (...) {
        }
    }
    ~CXmlLibrary() {
        if (ready_) xercesc::XMLPlatformUtils::Terminate();
    }
    bool IsReady() const { return ready_; }

private:
    bool ready_ = false;
};
const CXmlLibrary xmlLibrary;

std::string ToUtf8(const XMLCh* text) {
    return text ? WideCharToMultiByte(std::u16string_view(text)) : std::string();
}

int ToInt(XMLFileLoc location) { return static_cast<int>(std::min<XMLFileLoc>(location, INT32_MAX)); }

// Passes the document to the library line by line. The library decodes a block before it parses it. If it got
// several lines at a time, it would report an invalid byte with the wrong line number. Only the first block
// may contain several lines: it must include the whole XML declaration.
class CLineStream final : public xercesc::BinMemInputStream {
public:
    explicit CLineStream(std::string_view document)
        : BinMemInputStream(reinterpret_cast<const XMLByte*>(document.data()), document.size()),
          document_(document) {}
    XMLSize_t readBytes(XMLByte* const out, const XMLSize_t maxSize) override {
        const std::string_view next = document_.substr(curPos(), maxSize);
        const bool isFirstBlock = curPos() == 0;
        const size_t lineEnd = next.find('\n', isFirstBlock ? next.find('>') : 0);
        const size_t size = lineEnd == std::string_view::npos ? next.size() : lineEnd + 1;
        return BinMemInputStream::readBytes(out, size);
    }

private:
    const std::string_view document_;
};

class CDocumentSource final : public xercesc::InputSource {
public:
    explicit CDocumentSource(std::string_view document) : document_(document) {}
    xercesc::BinInputStream* makeStream() const override { return new CLineStream(document_); }

private:
    const std::string_view document_;
};

class CXMLNamedAttributes : public Containers::CNamedAttributes {
public:
    void AddAttribute(const XMLCh* name, const XMLCh* value) {
        SetAttribute(ToUtf8(name).c_str(), ToUtf8(value).c_str());
    }
};

} // namespace

bool IsXmlLibraryReady() { return xmlLibrary.IsReady(); }

class CXmlReader::CSaxHandler : public xercesc::DefaultHandler {
public:
    CSaxHandler(IParserElementHandler& elements, ProblemHandler onProblem)
        : elements_(elements), onProblem_(std::move(onProblem)) {}

    void Read(std::string_view document) {
        xercesc::SecurityManager security;
        security.setEntityExpansionLimit(MaxEntityExpansions);
        const std::unique_ptr<xercesc::SAX2XMLReader> reader(xercesc::XMLReaderFactory::createXMLReader());
        using xercesc::XMLUni;
        // Documents are not validated, and they can't make the library open other files.
        reader->setFeature(XMLUni::fgSAX2CoreValidation, false);
        reader->setFeature(XMLUni::fgXercesSchema, false);
        reader->setFeature(XMLUni::fgXercesLoadSchema, false);
        reader->setFeature(XMLUni::fgXercesLoadExternalDTD, false);
        reader->setFeature(XMLUni::fgXercesDisableDefaultEntityResolution, true);
        reader->setProperty(XMLUni::fgXercesSecurityManager, &security);
        reader->setContentHandler(this);
        reader->setErrorHandler(this);
        reader->setEntityResolver(this);
        reader->setDeclarationHandler(this);
        reader->parse(CDocumentSource(document));
    }

    void Report(EXmlProblem problem) { onProblem_(problem, 0, ""); }
    int GetLine() const { return locator_ ? ToInt(locator_->getLineNumber()) : 0; }
    int GetColumn() const { return locator_ ? ToInt(locator_->getColumnNumber()) : 0; }
    void ForgetLocator() { locator_ = nullptr; }

    void setDocumentLocator(const xercesc::Locator* locator) override { locator_ = locator; }

    void startElement(const XMLCh*, const XMLCh*, const XMLCh* name,
                      const xercesc::Attributes& attributes) override {
        CXMLNamedAttributes converted;
        for (XMLSize_t i = 0; i < attributes.getLength(); ++i)
            converted.AddAttribute(attributes.getQName(i), attributes.getValue(i));
        elements_.StartElement(ToUtf8(name).c_str(), converted);
    }
    void endElement(const XMLCh*, const XMLCh*, const XMLCh* name) override {
        elements_.EndElement(ToUtf8(name).c_str());
    }

    xercesc::InputSource* resolveEntity(const XMLCh*, const XMLCh* systemId) override {
        onProblem_(EXmlProblem::Error, GetLine(),
                   ("external entities are not read: '" + ToUtf8(systemId) + "'").c_str());
        static constexpr XMLByte nothing = 0;
        return new xercesc::MemBufInputSource(&nothing, 0, "", false);
    }

    // MaxEntityExpansions limits neither the length of entities nor the use of parameter entities ("%name").
    void internalEntityDecl(const XMLCh* name, const XMLCh* value) override {
        const char* why = nullptr;
        if (*name == '%')
            why = "parameter entities are not supported: '";
        else if (xercesc::XMLString::stringLen(value) > MaxEntityLength)
            why = "entity is too long: '";
        if (!why) return;
        onProblem_(EXmlProblem::FatalError, GetLine(), (why + ToUtf8(name) + "'").c_str());
        throw CDocumentRefused();
    }

    void warning(const xercesc::SAXParseException& problem) override {
        Report(EXmlProblem::Warning, problem);
    }
    void error(const xercesc::SAXParseException& problem) override { Report(EXmlProblem::Error, problem); }
    void fatalError(const xercesc::SAXParseException& problem) override {
        Report(EXmlProblem::FatalError, problem);
    }

private:
    void Report(EXmlProblem problem, const xercesc::SAXParseException& exception) {
        onProblem_(problem, ToInt(exception.getLineNumber()), ToUtf8(exception.getMessage()).c_str());
    }

    IParserElementHandler& elements_;
    ProblemHandler onProblem_;
    const xercesc::Locator* locator_ = nullptr;
};

CXmlReader::CXmlReader(IParserElementHandler& elements, ProblemHandler onProblem)
    : handler_(std::make_unique<CSaxHandler>(elements, std::move(onProblem))) {}
CXmlReader::~CXmlReader() = default;

void CXmlReader::Read(std::string_view document) {
    try {
        handler_->Read(document);
    } catch (const xercesc::OutOfMemoryException&) {
        handler_->Report(EXmlProblem::OutOfMemory);
    } catch (const CDocumentRefused&) { // the reason has already been reported
    } catch (...) {
        handler_->Report(EXmlProblem::Internal);
    }
    handler_->ForgetLocator();
}

int CXmlReader::GetLine() const { return handler_->GetLine(); }
int CXmlReader::GetColumn() const { return handler_->GetColumn(); }

} // namespace Ardel::AppEngine
