// Reads skin and data-model files. The general constructs of the language (includes,
// variables, definitions, templates, repeats) are dealt with here; every other element goes
// to the handler that a vocabulary registered for it.
//
// A failed element makes the whole parse fail but does not end it, so that one load reports
// every problem of a file.
#pragma once

#include "SkinEngine/parser/DefineParser.h"
#include "SkinEngine/parser/TemplateParser.h"
#include "foundation/core/Command.h"
#include "foundation/serialization/Serialization.h"

#include <initializer_list>
#include <optional>
#include <set>
#include <vector>

namespace Ardel::AppEngine {

class CXmlReader;

class CSkinParser : public virtual IParserElementHandler {
public:
    using Attributes = Containers::IConstNamedAttributes;
    using StartHandler = Core::TIArgReturnCommand<bool, const Attributes&>;
    using EndHandler = Core::TIReturnCommand<bool>;
    using Parts = std::initializer_list<const char*>; // joined to the name of an attribute

    // What another parser needs to resolve paths as this one does.
    class CPublicState : public virtual Serialization::ISerializable {
    public:
        explicit CPublicState(CSkinParser& parser) : parser_(parser) {}
        bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
        bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    private:
        CSkinParser& parser_;
    };

    // What belongs to one parse, from the built-in variables to the included files. Parsing a
    // file or text makes its own; who replays a recording into a parser makes one around it.
    class CParseScope {
    public:
        explicit CParseScope(CSkinParser& parser) : parser_(parser) { parser_.BeginParse(); }
        CParseScope(const CParseScope&) = delete;
        CParseScope& operator=(const CParseScope&) = delete;
        ~CParseScope() { parser_.EndParse(); }

    private:
        CSkinParser& parser_;
    };

    explicit CSkinParser(Core::IMessageLog& log);
    CSkinParser(const CSkinParser&) = delete;
    CSkinParser& operator=(const CSkinParser&) = delete;
    ~CSkinParser() override;

    void Reset(); // forgets the vocabularies' handlers
    void SetRootElement(const char* name) { rootElement_ = name; }
    void SetVariable(const char* name, const char* value) { variables_.SetAttribute(name, value); }

    // The last registration of a name wins. False without a name.
    bool RegisterStartElementHandler(const char* name, std::unique_ptr<StartHandler> handler);
    bool RegisterEndElementHandler(const char* name, std::unique_ptr<EndHandler> handler);
    template <class C>
    void RegisterStartElementHandler(const char* name, C* object, bool (C::*method)(const Attributes&)) {
        RegisterStartElementHandler(
            name, std::make_unique<Core::TArgReturnCommand<C, bool, const Attributes&>>(object, method));
    }
    template <class C>
    void RegisterEndElementHandler(const char* name, C* object, bool (C::*method)()) {
        RegisterEndElementHandler(name, std::make_unique<Core::TReturnCommand<C, bool>>(object, method));
    }

    bool ParseFile(const char* path);
    bool ParseString(const char* text);
    bool ParseNestedFile(const char* path); // within a running parse

    // Records the content of the element whose start is being handled, until its end handler
    // stops it. The note is kept for the caller. False while another recording runs.
    bool StartRecording(std::unique_ptr<Containers::CNamedAttributes> note = nullptr);
    std::unique_ptr<IParsedTemplate>
    StopRecording(std::unique_ptr<Containers::CNamedAttributes>* note = nullptr);

    // For messages.
    const char* GetCurrentElement() const { return currentElement_.GetString(); }
    const char* GetCurrentFile() const { return currentFile_.GetString(); }
    const char* GetRootFolder() const { return rootFolder_.GetString(); } // with its last separator
    int GetCurrentLine() const;                                           // 0 outside of documents
    int GetCurrentColumn() const;
    Core::IMessageLog& GetMessageLog() { return log_; }
    CPublicState& GetPublicState() { return publicState_; }

    bool CheckFileExists(const char* path); // asks the disk once for each path
    void ClearFileCache() { fileCache_.clear(); }

    // Files named by attributes, below the root folder. For an image "image" and its state
    // "_hover" the attribute "image_hover" counts, else the file beside the one of "image"
    // whose name has "_hover" before its extension.
    std::optional<Core::CCharString> GetAttributePathWithSuffix(const Attributes& attributes,
                                                                const char* name, const char* suffix,
                                                                const char* insertion) const;
    std::optional<Core::CCharString> GetJoinedAttributePath(const Attributes& attributes, Parts parts) const;
    std::optional<Core::CCharString> FindExistingVariant(const Attributes& attributes, Parts parts);
    std::optional<Core::CCharString> FindStateFile(const Attributes& attributes, Parts parts);
    std::optional<Core::CCharString> FindSuffixedStateFile(const Attributes& attributes, Parts parts,
                                                           Parts suffixes);

    bool StartElement(const char* name, Containers::INamedAttributes& attributes) override;
    bool EndElement(const char* name) override;

private:
    void BeginParse();
    void EndParse();
};

} // namespace Ardel::AppEngine
