// Reads skin and model files. The parser itself handles the elements that both have in common (includes,
// variables, definitions, templates, repeats). It passes all other elements to registered handlers. If an
// element fails, the whole parse fails, but it continues to the end, so that further problems are reported.
#pragma once

#include "SkinEngine/parser/DefineParser.h"
#include "SkinEngine/parser/TemplateParser.h"
#include "SkinEngine/parser/XmlReader.h"
#include "foundation/containers/StringMap.h"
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
    using Parts = std::vector<const char*>; // of an attribute's name, such as "image" and "_hover"

    // The root folder and the current file. If another parser reads them, it resolves paths in the same way.
    class CPublicState : public virtual Serialization::ISerializable {
    public:
        explicit CPublicState(CSkinParser& parser) : parser_(parser) {}
        bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
        bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    private:
        CSkinParser& parser_;
    };

    // Surrounds a parse, and finally discards everything that was declared in it. ParseFile and ParseString
    // create their own scope. Code that replays a recording into an idle parser has to create one.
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

    void Reset(); // removes the registered handlers
    void SetRootElement(const char* name) { rootElement_ = name; }
    void SetVariable(const char* name, const char* value) { variables_.SetAttribute(name, value); }

    // A new handler replaces the previous one of the same name. Returns false if `name` is null.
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
    bool ParseNestedFile(const char* path) { return ReadFile(path, false); } // only during a parse

    // Record an element's content: its start handler calls StartRecording, and its end handler StopRecording.
    // End handlers get no attributes, so `keptAttributes` passes them on. Recordings can't be nested.
    bool StartRecording(std::unique_ptr<Containers::CNamedAttributes> keptAttributes = nullptr);
    std::unique_ptr<IParsedTemplate>
    StopRecording(std::unique_ptr<Containers::CNamedAttributes>* keptAttributes = nullptr);

    // The recording can't use the variables, definitions and templates of this parse, and adds none to them.
    void ReplayInIsolation(IParsedTemplate& content, const Attributes& parameters);

    const char* GetCurrentElement() const { return currentElement_.GetString(); }
    const char* GetCurrentFile() const { return currentFile_.GetString(); }
    const char* GetRootFolder() const { return rootFolder_.GetString(); } // ends with a separator
    int GetCurrentLine() const;                                           // 0 if no document is being read
    int GetCurrentColumn() const;
    Core::IMessageLog& GetMessageLog() { return log_; }
    CPublicState& GetPublicState() { return publicState_; }

    bool CheckFileExists(const char* path); // caches the result until ClearFileCache is called
    void ClearFileCache() { fileCache_.clear(); }

    // These return the path of a file that is named in an attribute. For example, with {"image", "_hover"},
    // FindStateFile uses the attribute "image_hover". If it is missing, and "image" is "knob.png", the result
    // is the first of "knob_hover.png" and "knob.png" that exists, or nullopt.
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
    // The kind of block that is open. Elements within a block are not passed to handlers, however deeply they
    // are nested. `None`: no block is open.
    enum class EBlock { None, Define, Undefine, Template, Repeat };
    struct COpenElement {
        Core::CCharString name; // if it was defined with DEFINE, the name of the base type
        // What EndElement has to finish: at most one of these is set.
        CTemplateParser* recorder = nullptr;                       // records the element
        std::unique_ptr<IParsedTemplateInstance> pausedTemplate{}; // waits for the element's children
        bool isHandled = false; // CallStartHandler was called, so CallEndHandler must end the scope
    };
    class CRunningReplay;
    struct CLocalVariable {
        int depth; // the variable is removed when scopeDepth_ becomes smaller
        Core::CCharString name;
    };
    struct CRepeat {
        int count = 0;
        int start = 0;
        Core::CCharString indexes; // separated by ";"; if empty, `start` and `count` are used
        Core::CCharString indexName;
    };

    void RegisterReservedElements();
    void BeginParse();
    void EndParse();
    void ClearParseState();
    bool ReadFile(const char* path, bool isTopLevel);
    void ReadDocument(std::string_view document);
    void OnXmlProblem(EXmlProblem problem, int line, const char* text);
    void Log(int type, const std::string& text) { log_.Log(type, text.c_str(), 0); }

    bool CheckLimits();
    bool FailAtLimit(const char* message);
    void CountAttributeText(const Attributes& attributes);
    bool CheckRootElement(const char* name);
    bool Dispatch(COpenElement& element, Containers::INamedAttributes& attributes);
    bool OnElementInBlock(COpenElement& element, Containers::INamedAttributes& attributes);
    bool Define(const char* name, Containers::INamedAttributes& attributes);
    bool Record(COpenElement& element, const Attributes& attributes, CTemplateParser& recorder);
    bool CallTemplate(COpenElement& element, const Attributes& attributes);
    bool CallStartHandler(COpenElement& element, const Attributes& attributes);
    bool CallEndHandler(const COpenElement& element);
    // Returns the template if it has paused at its placeholder, and null if it is finished.
    std::unique_ptr<IParsedTemplateInstance> Replay(IParsedTemplate& content, const Attributes& parameters);
    void BeginScope() { ++scopeDepth_; }
    void EndScope(); // removes the local variables of the scope

    void SetBuiltInVariables();
    std::optional<double> EvaluateFormula(const char* text);
    bool EvaluateIntegerFormula(const Attributes& attributes, const char* name, int32_t& out);
    bool OnInclude(const Attributes& attributes);
    bool OnIncludeOnce(const Attributes& attributes);
    bool EnterBlock(EBlock block); // returns true, so that handlers can return the result
    bool LeaveBlock() { return EnterBlock(EBlock::None); }
    bool OnTemplateStart(const Attributes& attributes);
    bool OnTemplateEnd();
    bool OnVariable(const Attributes& attributes);
    bool OnLocalVariable(const Attributes& attributes);
    bool OnRepeatStart(const Attributes& attributes);
    bool OnRepeatEnd();
    bool OnScript(const Attributes& attributes);

    Core::IMessageLog& log_;
    Containers::TStringMap<StartHandler> startHandlers_;
    Containers::TStringMap<EndHandler> endHandlers_;
    Containers::TStringMap<bool> fileCache_;
    Containers::TStringMap<std::optional<double>> formulaValues_;
    Core::CCharString rootElement_; // if empty, every element can be the root
    CPublicState publicState_{*this};

    // State of the current parse.
    bool succeeded_ = true;
    bool isRootRead_ = false;
    EBlock block_ = EBlock::None;
    bool isLimitReported_ = false;
    int scopeDepth_ = 0; // open elements and replays: each is a scope for local variables
    int replays_ = 0;    // nested replays that are running
    Core::CCharString currentElement_;
    Core::CCharString currentFile_;
    Core::CCharString rootFolder_;
    CXmlReader* reader_ = nullptr; // reads the innermost of the files that include each other
    Containers::CNamedAttributes variables_;
    std::vector<CLocalVariable> localVariables_;
    std::set<Core::CCharString> includedOnce_;
    std::vector<Core::CCharString> openFiles_;
    std::unique_ptr<CDefineParser> defines_;
    std::unique_ptr<CTemplateParser> templates_;
    std::set<const IParsedTemplate*> exhaustedTemplates_; // refused until all replays have returned
    CRepeat repeat_;
    std::unique_ptr<CTemplateParser> recorder_;
    std::unique_ptr<Containers::CNamedAttributes> keptAttributes_;
    std::vector<COpenElement> openElements_;
};

} // namespace Ardel::AppEngine
