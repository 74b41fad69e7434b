// Creates the objects that the MODEL element of a file declares, and connects them.
#pragma once

#include "SkinEngine/collection/SkinCollection.h"
#include "SkinEngine/model/ConnectCommand.h"
#include "SkinEngine/parser/SkinParser.h"
#include "foundation/containers/StringMap.h"

#include <vector>

namespace Ardel::AppEngine {

class CCustomActionParser;
class ICustomActionFactory;
struct CModelElement;

// To be implemented by applications that support scripts in models.
class IModelScriptHost {
public:
    // Returns the command that runs the script when the parameter changes, or null. The script host owns it.
    virtual Core::ICommand* CreateCommand(const char* paramId, const char* script) = 0;
    virtual void OnModelComplete() = 0;
    virtual ~IModelScriptHost() = default;
};

// For functions with a parameter `prefix`: the names of the attributes and properties have none.
inline constexpr char NoPrefix[] = "";

// A file is read twice. The first pass only marks the names that the file uses, so that the application can
// add those of its own objects that the file needs. The second pass creates the file's objects, except for
// unused ones. When all of them exist, OnModelEnd connects them: at the end of MODEL or, in a skin, of SKIN.
//
// A factory can be used for one load, on the thread of its model. For a collection item, `lookupModel` is the
// model that contains the collection: the item finds objects, and the names that are used, in that model.
class CSkinModelFactory {
public:
    using Attributes = Containers::IConstNamedAttributes;
    using CLinkCommand = Core::TIReturnCommand<bool>;

    // Also registers the handlers of the second pass with `parser`.
    CSkinModelFactory(Core::IMessageLog& log, CSkinParser& parser, ISkinModel& model,
                      ISkinModel* lookupModel = nullptr, IModelScriptHost* scripts = nullptr);
    CSkinModelFactory(const CSkinModelFactory&) = delete;
    CSkinModelFactory& operator=(const CSkinModelFactory&) = delete;
    ~CSkinModelFactory();

    Core::IMessageLog& GetMessageLog() { return log_; }
    const char* GetCurrentElement() const { return parser_.GetCurrentElement(); }
    ISkinModel& GetModel() { return model_; }
    ISkinDynamicObjectsDictionary& GetObjects() { return GetLookupModel().GetObjects(); }
    ISkinModelExposure& GetUsedNames() { return GetLookupModel().GetUsedNames(); }
    Containers::CNamedAttributes& GetVariables() { return variables_; } // files can use them as $name$

    bool PreParseFile(const char* path) { return PreParse(&CSkinParser::ParseFile, path); }
    bool PreParseString(const char* text) { return PreParse(&CSkinParser::ParseString, text); }
    // With `preParse`, these functions run both passes, and create only objects that the source itself uses.
    // If `preParse` is false, or PreParseFile or PreParseString has already succeeded, they run only the
    // second pass. All objects then count as used, so that all are created.
    bool ParseFile(const char* path, bool preParse) { return Parse(&CSkinParser::ParseFile, path, preParse); }
    bool ParseString(const char* text, bool preParse) {
        return Parse(&CSkinParser::ParseString, text, preParse);
    }
    void Reset(); // discards everything that OnModelEnd was to do

    // For callers that run the parser themselves.
    void RegisterPreParseHandlers();
    void RegisterParseHandlers();
    void ApplyVariables();
    bool OnModelStart(const Attributes& attributes);
    void ApplyRefreshTimes(const Attributes& attributes); // affects only objects that exist already
    bool OnModelEnd();
    void SetEnableAtEnd(bool enable) { enableAtEnd_ = enable; } // false: OnModelEnd doesn't enable the model

    // Returns false if the type is already registered. The first registration then remains in effect.
    bool RegisterCustomActionFactory(const char* type, ICustomActionFactory* factory, bool owned);
    using CCustomActions = Containers::TStringMap<std::shared_ptr<CCustomActionParser>>;
    std::shared_ptr<CCustomActions> GetCustomActions() const { return customActions_; }
    void ShareCustomActions(std::shared_ptr<CCustomActions> actions) { customActions_ = std::move(actions); }
    CCustomActionParser* FindCustomAction(const Attributes& attributes); // logs an error for an unknown type

    // OnModelEnd carries out these requests.
    void AddPersistentId(const char* id) { persistentIds_.emplace_back(id); }
    void AddExposedId(const char* id) { exposedIds_.emplace_back(id); }
    void AddLinkCommand(std::unique_ptr<CLinkCommand> command) {
        linkCommands_.push_back(std::move(command));
    }
    // OnModelEnd calls `connect` with the object. `connect` is called again whenever the object is removed
    // (with null) or replaced.
    template <class I>
    void Connect(const char* id, typename TConnectCommand<I>::CConnect connect) {
        AddLinkCommand(CreateConnectCommand<I>(id, std::move(connect)));
    }

    void MarkObjectUsed(const Attributes& attributes, const char* attribute);
    void MarkUsedList(const char* ids); // separated by ";"

    // The content of a COLLECTION or FOREACH element is recorded, and replayed for each item.
    // AddCollectionItemFactory sets the factory of items for the collection whose element has just ended.
    bool OnPreParseCollectionStart(const Attributes& attributes);
    bool OnPreParseCollectionEnd();
    bool OnCollectionStart(const Attributes& attributes);
    bool OnForEachStart(const Attributes& attributes);
    bool OnCollectionEnd();
    bool HasOpenCollection() const { return openCollection_ != nullptr; }
    bool AddCollectionItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory);

    // Read attributes that many elements have. With the prefix "x_", they read "x_name" instead of "name".
    void ReadObjectInfo(DataModel::IObjectInfo& info, const Attributes& attributes, const char* prefix = "");
    void ReadPersistenceFlags(const char* id, const Attributes& attributes);
    bool ReadParamInfo(DataModel::Objects::IParamInfo& info, const Attributes& attributes,
                       const char* prefix = "");
    void ConfigureValueToText(DataModel::Objects::CParamValueToText& text, const Attributes& attributes);
    // Log an error and return false if an attribute ("from" or "to", "id1" or "id2") is missing.
    bool ReadLinkEnds(const Attributes& attributes, const char*& from, const char*& to);
    bool ReadConnectionEnds(const Attributes& attributes, const char*& id1, const char*& id2);

    // Each applies an attribute to the object. If the skin also uses a parameter for it, such as
    // "id.enabled", this parameter is created. Returns false if the parameter's name is already taken.
    bool SetUpEnabledProperty(Core::IEnable& object, const Attributes& attributes, const char* prefix = "");
    bool SetUpReverseProperty(DataModel::IReverse& object, const Attributes& attributes,
                              const char* prefix = "");
    bool SetUpRefreshTimeProperty(System::IRefreshTime& object, const Attributes& attributes,
                                  const char* attribute = "refresh_time_ms");
    // Returns the parameter's name, such as "id.enabled", or "" if the skin doesn't use it or there is no id.
    Core::CCharString FindUsedProperty(const Attributes& attributes, const char* prefix,
                                       const char* property);
    template <class Param>
    bool AddProperty(const Core::CCharString& name, std::unique_ptr<Param> param) {
        return model_.AddParam(name.GetString(), param.release(),
                               GetUsedNames().GetParamUsage(name.GetString()), OwnedByModel);
    }

    IModelScriptHost* GetScriptHost() { return scripts_; }

private:
    using CParse = bool (CSkinParser::*)(const char* source);
    bool PreParse(CParse parse, const char* source);
    bool Parse(CParse parse, const char* source, bool withFirstPass);
    void PreparePass(const char* message);
    void ApplyPersistenceFlags();
    void MakeLaterObjectsPersistent(const Core::CCharString& id);
    bool PreParseElement(const CModelElement& element, const Attributes& attributes);
    bool SetEnumLabels(DataModel::Objects::IParamInfo& info, const char* labels, const Attributes& attributes,
                       const char* prefix);
    bool ReadEnds(const Attributes& attributes, const char* what, const char* firstName,
                  const char* secondName, const char*& first, const char*& second);
    template <class I>
    std::unique_ptr<CLinkCommand> CreateConnectCommand(const char* id,
                                                       typename TConnectCommand<I>::CConnect connect) {
        return std::make_unique<TConnectCommand<I>>(GetObjects(), model_, id, std::move(connect));
    }
    bool IsCollectionItem() const { return lookupModel_ != nullptr; }
    ISkinModel& GetLookupModel() { return lookupModel_ ? *lookupModel_ : model_; }

    Core::IMessageLog& log_;
    CSkinParser& parser_;
    ISkinModel& model_;
    ISkinModel* const lookupModel_;
    IModelScriptHost* const scripts_;
    Containers::CNamedAttributes variables_;
    std::shared_ptr<CCustomActions> customActions_ = std::make_shared<CCustomActions>();
    bool preParsed_ = false;
    bool enableAtEnd_ = true;

    std::vector<std::unique_ptr<CLinkCommand>> forEachSourceCommands_;
    std::vector<std::unique_ptr<Core::ICommand>> countCommands_;
    std::vector<std::unique_ptr<CLinkCommand>> linkCommands_;
    std::vector<Core::CCharString> persistentIds_;
    std::vector<Core::CCharString> exposedIds_;
    CSkinCollectionBase* openCollection_ = nullptr; // its content is being recorded
};

} // namespace Ardel::AppEngine
