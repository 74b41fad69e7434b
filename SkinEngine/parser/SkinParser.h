// Reads skin and data-model files. The general constructs of the language (includes,
// variables, definitions, templates, repeats) are dealt with here; every other element goes
// to the handler that a vocabulary registered for it.
//
// A failed element makes the whole parse fail but does not end it, so that one load reports
// every problem of a file.
#pragma once

#include "SkinEngine/parser/DefineParser.h"
#include "SkinEngine/parser/TemplateParser.h"
#include "SkinEngine/parser/XmlReader.h"
#include "foundation/serialization/Serialization.h"

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Ardel::AppEngine {

class CSkinParser : public virtual IParserElementHandler {
public:
    using Attributes = Containers::IConstNamedAttributes;
    using StartHandler = std::function<bool(const Attributes&)>;
    using EndHandler = std::function<bool()>;
    using Parts = std::vector<const char*>; // joined to the name of an attribute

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
    bool RegisterStartElementHandler(const char* name, StartHandler handler);
    bool RegisterEndElementHandler(const char* name, EndHandler handler);
    template <class C>
    void RegisterStartElementHandler(const char* name, C* object, bool (C::*method)(const Attributes&)) {
        RegisterStartElementHandler(name, std::bind_front(method, object));
    }
    template <class C>
    void RegisterEndElementHandler(const char* name, C* object, bool (C::*method)()) {
        RegisterEndElementHandler(name, std::bind_front(method, object));
    }

    bool ParseFile(const char* path);
    bool ParseString(const char* text);
    bool ParseNestedFile(const char* path) { return ReadFile(path, false); } // within a running parse

    // Records the content of the element whose start is being handled, until its end handler
    // stops it. The note is kept for the caller. False while another recording runs.
    bool StartRecording(std::unique_ptr<Containers::CNamedAttributes> note = nullptr);
    std::unique_ptr<IParsedTemplate>
    StopRecording(std::unique_ptr<Containers::CNamedAttributes>* note = nullptr);

    // Replays a recording as a parser of its own would, which knows nothing of what this parse
    // has declared, and declares nothing here.
    void ReplayAlone(IParsedTemplate& content, const Attributes& parameters);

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
    std::optional<Core::CCharString> GetJoinedAttributePath(const Attributes& attributes,
                                                            const Parts& parts) const;
    std::optional<Core::CCharString> FindExistingVariant(const Attributes& attributes, const Parts& parts);
    std::optional<Core::CCharString> FindStateFile(const Attributes& attributes, const Parts& parts);
    std::optional<Core::CCharString> FindSuffixedStateFile(const Attributes& attributes, const Parts& parts,
                                                           const Parts& suffixes);

    bool StartElement(const char* name, Containers::INamedAttributes& attributes) override;
    bool EndElement(const char* name) override;

private:
    // What the start of an element did, and so what its end has to undo.
    enum class EHandling { Handled, DefinesName, TemplateCall, TemplateBody, RepeatBody, Recorded, Refused };
    // Whose content is being read, where that isn't handled but kept.
    enum class EBlock { None, Define, Undefine, Template, Repeat };
    struct COpenElement {
        EHandling handling = EHandling::Refused;
        Core::CCharString name;                            // after definitions
        std::unique_ptr<IParsedTemplateInstance> instance; // of a call that waits for its children
    };
    struct CLocalVariable {
        int depth;
        Core::CCharString name;
    };
    struct CRepeat {
        int count = 0;
        int start = 0;
        Core::CCharString indexes; // separated by ";"; empty: count from start
        Core::CCharString indexName;
    };

    void RegisterReservedElements();
    void BeginParse();
    void EndParse();
    void ForgetParse();
    bool ReadFile(const char* path, bool topLevel);
    void ReadDocument(std::string_view document);
    void OnXmlProblem(EXmlProblem problem, int line, const char* text);
    void Log(int type, const std::string& text) { log_.Log(type, text.c_str(), 0); }

    bool IsWithinLimits();
    void CountText(const Attributes& attributes);
    bool CheckRoot(const char* name);
    bool Dispatch(COpenElement& element, Containers::INamedAttributes& attributes);
    bool CallTemplate(COpenElement& element, const Attributes& attributes);
    std::unique_ptr<IParsedTemplateInstance> Replay(IParsedTemplate& content, const Attributes& parameters);
    void EndReplay();
    void PopLocalVariables();

    void SetBuiltInVariables();
    std::optional<double> EvaluateFormula(const char* text); // none when it is invalid
    bool EvaluateIntegerFormula(const Attributes& attributes, const char* name, int32_t& out);
    bool OnInclude(const Attributes& attributes);
    bool OnIncludeOnce(const Attributes& attributes);
    bool EnterBlock(EBlock block); // true, as what handlers return
    bool LeaveBlock() { return EnterBlock(EBlock::None); }
    bool OnTemplateStart(const Attributes& attributes);
    bool OnTemplateEnd();
    bool OnVariable(const Attributes& attributes);
    bool OnLocalVariable(const Attributes& attributes);
    bool OnRepeatStart(const Attributes& attributes);
    bool OnRepeatEnd();
    bool OnScript(const Attributes& attributes);

    template <class T>
    using TNameMap = boost::unordered_map<Core::CCharString, T, Core::CCharHash, Core::CCharEquals>;

    Core::IMessageLog& log_;
    TNameMap<StartHandler> startHandlers_;
    TNameMap<EndHandler> endHandlers_;
    TNameMap<bool> fileCache_;
    TNameMap<std::optional<double>> formulaValues_;
    Core::CCharString rootElement_; // empty: any
    CPublicState publicState_{*this};

    // All below belongs to the running parse.
    bool succeeded_ = true;
    bool rootSeen_ = false;
    EBlock block_ = EBlock::None;
    bool limitReported_ = false;
    int depth_ = 0;   // of handled elements: the scope of local variables
    int replays_ = 0; // running within each other
    Core::CCharString currentElement_;
    Core::CCharString currentFile_;
    Core::CCharString rootFolder_;
    CXmlReader* reader_ = nullptr; // of the innermost file
    Containers::CNamedAttributes variables_;
    std::vector<CLocalVariable> localVariables_;
    std::set<Core::CCharString> includedOnce_;
    std::vector<Core::CCharString> openFiles_;
    std::unique_ptr<CDefineParser> defines_;
    std::unique_ptr<CTemplateParser> templates_;
    std::set<const IParsedTemplate*> exhaustedTemplates_;
    CTemplateParser repeats_;
    CRepeat repeat_;
    std::unique_ptr<CTemplateParser> recorder_;
    std::unique_ptr<Containers::CNamedAttributes> recordingNote_;
    std::vector<COpenElement> openElements_;
};

} // namespace Ardel::AppEngine
