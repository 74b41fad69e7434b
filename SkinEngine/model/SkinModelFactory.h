// Builds the objects that the MODEL part of a file declares, and ties them together.
#pragma once

#include "SkinEngine/collection/SkinCollection.h"
#include "SkinEngine/model/ConnectCommand.h"
#include "SkinEngine/parser/SkinParser.h"
#include "datamodel/PropertyParam.h"

#include <vector>

namespace Ardel::AppEngine {

class CCustomActionParser;
class ICustomActionFactory;
struct CModelElement;

// Runs the scripts of a model, where an application has any.
class IModelScriptHost {
public:
    // What to do when the parameter changes; null when there is nothing. It stays the host's.
    virtual Core::ICommand* CreateCommand(const char* paramId, const char* script) = 0;
    virtual void OnModelComplete() = 0;
    virtual ~IModelScriptHost() = default;
};

// A file is read twice. The first pass creates nothing: it marks the names that the file refers
// to, so that the application can then add just those of its own objects. The second one creates
// the objects that are used; references are resolved at the end of MODEL, when all of them exist.
//
// It plugs into a parser and works for one load on the thread of its model. With a lookup model,
// names are looked up, and their use is asked for, there: that is how the items of collections
// see what is around them.
class CSkinModelFactory {
public:
    using Attributes = Containers::IConstNamedAttributes;
    using CLinkCommand = Core::TIReturnCommand<bool>;

    // The parser is ready for MODEL elements afterwards.
    CSkinModelFactory(Core::IMessageLog& log, CSkinParser& parser, ISkinModel& model,
                      ISkinModel* lookupModel = nullptr, IModelScriptHost* scripts = nullptr);
    CSkinModelFactory(const CSkinModelFactory&) = delete;
    CSkinModelFactory& operator=(const CSkinModelFactory&) = delete;
    ~CSkinModelFactory();

    Core::IMessageLog& GetMessageLog() { return log_; }
    ISkinModel& GetModel() { return model_; }
    ISkinDynamicObjectsDictionary& GetObjects() { return GetLookupModel().GetObjects(); }
    ISkinModelExposure& GetUsedNames() { return GetLookupModel().GetUsedNames(); }
    Containers::CNamedAttributes& GetVariables() { return variables_; } // what every file can use as $name$

    bool PreParseFile(const char* path) { return PreParse(&CSkinParser::ParseFile, path); }
    bool PreParseString(const char* text) { return PreParse(&CSkinParser::ParseString, text); }
    // Everything that is declared is created when the names have been collected before, or are
    // not wanted; otherwise only what this source itself uses.
    bool ParseFile(const char* path, bool preParse) { return Parse(&CSkinParser::ParseFile, path, preParse); }
    bool ParseString(const char* text, bool preParse) {
        return Parse(&CSkinParser::ParseString, text, preParse);
    }
    void Reset(); // forgets what still waits for the end of MODEL

    // For those who drive the parser themselves.
    void RegisterPreParseHandlers();
    void RegisterParseHandlers();
    void ApplyVariables();
    bool OnModelStart(const Attributes& attributes);
    void ApplyRefreshTimes(const Attributes& attributes); // to the objects that are there already
    bool OnModelEnd();
    void SetEnableAtEnd(bool enable) { enableAtEnd_ = enable; } // else its owner starts the model

    // The first registration of a type stays.
    bool RegisterCustomActionFactory(const char* type, ICustomActionFactory* factory, bool owned);
    using CCustomActions = boost::unordered_map<Core::CCharString, std::shared_ptr<CCustomActionParser>,
                                                Core::CCharHash, Core::CCharEquals>;
    std::shared_ptr<CCustomActions> GetCustomActions() const { return customActions_; }
    void ShareCustomActions(std::shared_ptr<CCustomActions> actions) { customActions_ = std::move(actions); }
    CCustomActionParser* FindCustomAction(const Attributes& attributes); // reports an unknown type

    // For the end of MODEL.
    void AddPersistentId(const char* id) { persistentIds_.emplace_back(id); }
    void AddExposedId(const char* id) { exposedIds_.emplace_back(id); }
    void AddLinkCommand(std::unique_ptr<CLinkCommand> command) {
        linkCommands_.push_back(std::move(command));
    }
    // The target gets the object of that name, null when that leaves, and the next one that comes.
    template <class I>
    void Connect(const char* id, typename TConnectCommand<I>::CConnect connect) {
        AddLinkCommand(CreateConnectCommand<I>(id, std::move(connect)));
    }

    void MarkObjectUsed(const Attributes& attributes, const char* attribute);
    void MarkUsedList(const char* ids); // separated by ";"

    // Blocks that are recorded while they are read and replayed for each item. Whoever makes the
    // items gives their factory to the collection whose element has just ended.
    bool OnPreParseCollectionStart(const Attributes& attributes);
    bool OnPreParseCollectionEnd();
    bool OnCollectionStart(const Attributes& attributes);
    bool OnForEachStart(const Attributes& attributes);
    bool OnCollectionEnd();
    bool HasOpenCollection() const { return collection_ != nullptr; }
    bool AddCollectionItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory);

    // Attributes that many elements have. A prefix ("x_") goes before each attribute's name.
    void ReadObjectInfo(DataModel::IObjectInfo& info, const Attributes& attributes, const char* prefix = "");
    void ReadPersistenceFlags(const char* id, const Attributes& attributes);
    bool ReadParamInfo(DataModel::Objects::IParamInfo& info, const Attributes& attributes,
                       const char* prefix = "");
    void ConfigureValueToText(DataModel::Objects::CParamValueToText& text, const Attributes& attributes);
    // False when "from" or "to" ("id1" or "id2") is missing, which is reported.
    bool ReadLinkEnds(const Attributes& attributes, const char*& from, const char*& to);
    bool ReadConnectionEnds(const Attributes& attributes, const char*& id1, const char*& id2);

    // They apply their attribute and, for a skin that uses it, publish the setting as a
    // parameter of its own ("id.enabled"). False when that name is taken.
    bool SetUpEnabledProperty(Core::IEnable& object, const Attributes& attributes, const char* prefix = "");
    bool SetUpReverseProperty(DataModel::IReverse& object, const Attributes& attributes,
                              const char* prefix = "");
    bool SetUpRefreshTimeProperty(System::IRefreshTime& object, const Attributes& attributes,
                                  const char* attribute = "refresh_time_ms");
    // The name of such a parameter, when the element has an id and the skin uses it; else "".
    Core::CCharString FindUsedProperty(const Attributes& attributes, const char* prefix,
                                       const char* property);
    template <class Param>
    bool AddProperty(const Core::CCharString& name, std::unique_ptr<Param> param) {
        return model_.AddParam(name.GetString(), param.release(),
                               GetUsedNames().GetParamUsage(name.GetString()), true);
    }

    IModelScriptHost* GetScriptHost() { return scripts_; }

private:
    using CParse = bool (CSkinParser::*)(const char* source);
    bool PreParse(CParse parse, const char* source);
    bool Parse(CParse parse, const char* source, bool preParse);
    void PreparePass(const char* message);
    void KeepPersistent(const Core::CCharString& id);
    bool PreParseElement(const CModelElement& element, const Attributes& attributes);
    bool ReadEnds(const Attributes& attributes, const char* what, const char* firstName,
                  const char* secondName, const char*& first, const char*& second);
    template <class I>
    std::unique_ptr<CLinkCommand> CreateConnectCommand(const char* id,
                                                       typename TConnectCommand<I>::CConnect connect) {
        return std::make_unique<TConnectCommand<I>>(GetObjects(), model_, id, std::move(connect));
    }
    ISkinModel& GetLookupModel() { return lookupModel_ ? *lookupModel_ : model_; }

    Core::IMessageLog& log_;
    CSkinParser& parser_;
    ISkinModel& model_;
    ISkinModel* const lookupModel_; // null: the own one
    IModelScriptHost* const scripts_;
    Containers::CNamedAttributes variables_;
    std::shared_ptr<CCustomActions> customActions_ = std::make_shared<CCustomActions>();
    bool preParsed_ = false;
    bool enableAtEnd_ = true;

    std::vector<std::unique_ptr<CLinkCommand>> sourceCommands_; // of collections that follow others
    std::vector<std::unique_ptr<Core::ICommand>> countCommands_;
    std::vector<std::unique_ptr<CLinkCommand>> linkCommands_;
    std::vector<Core::CCharString> persistentIds_;
    std::vector<Core::CCharString> exposedIds_;
    CSkinCollectionBase* collection_ = nullptr; // whose content is being recorded
};

} // namespace Ardel::AppEngine
