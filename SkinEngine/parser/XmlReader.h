// Reads an XML document and passes its elements to a handler. For security, it loads no other files:
// external entities, external DTDs and schemas are not read.
#pragma once

#include "SkinEngine/parser/ElementHandler.h"

#include <functional>
#include <string_view>

namespace Ardel::AppEngine {

enum class EXmlProblem { Warning, Error, FatalError, OutOfMemory, Internal };

class CXmlReader {
public:
    // `line` and `text` are only set for warnings, errors and fatal errors.
    using ProblemHandler = std::function<void(EXmlProblem problem, int line, const char* text)>;

    CXmlReader(IParserElementHandler& elements, ProblemHandler onProblem);
    CXmlReader(const CXmlReader&) = delete;
    CXmlReader& operator=(const CXmlReader&) = delete;
    ~CXmlReader();

    void Read(std::string_view document); // reports all problems to the handler, and throws no exceptions

    // The position in the document, or 0 if none is being read.
    int GetLine() const;
    int GetColumn() const;

private:
    class CDocumentParser;

    IParserElementHandler& elements_;
    const ProblemHandler onProblem_;
    std::unique_ptr<CDocumentParser> parser_; // null if no document is being read
};

} // namespace Ardel::AppEngine
