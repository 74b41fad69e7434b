// One XML document, handed on element by element. Nothing but the given text is read: no
// external entity, no DTD, no schema.
#pragma once

#include "SkinEngine/parser/ElementHandler.h"

#include <functional>
#include <string_view>

namespace Ardel::AppEngine {

enum class EXmlProblem { Warning, Error, FatalError, OutOfMemory, Internal };

// False when the XML library could not be set up; nothing can be read then.
bool IsXmlLibraryReady();

class CXmlReader {
public:
    // Line and text are there for the first three problems.
    using ProblemHandler = std::function<void(EXmlProblem problem, int line, const char* text)>;

    CXmlReader(IParserElementHandler& elements, ProblemHandler onProblem);
    CXmlReader(const CXmlReader&) = delete;
    CXmlReader& operator=(const CXmlReader&) = delete;
    ~CXmlReader();

    // Whatever goes wrong is reported, nothing is thrown.
    void Read(std::string_view document);

    // Where it is reading; 0 when it is not.
    int GetLine() const;
    int GetColumn() const;

private:
    class CSaxHandler;
    std::unique_ptr<CSaxHandler> handler_;
};

} // namespace Ardel::AppEngine
