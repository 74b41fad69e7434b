#include "SkinEngine/model/SkinModelFactory.h"

#include "SkinEngine/action/CustomActionParser.h"
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/parser/LoadLimits.h"
#include "foundation/core/StringTokenizer.h"

namespace Ardel::AppEngine {

namespace {

constexpr bool ChangesAreEdits = true; // for ISkinModel::MakePersistent

template <class Commands>
bool RunAll(Commands& commands) {
    bool ok = true;
    for (auto& command : std::exchange(commands, {}))
        ok &= command->Execute();
    return ok;
}

} // namespace

std::vector<Core::CCharString> SplitList(const char* list) {
    std::vector<Core::CCharString> parts;
    const Core::CCharString text(list);
    Core::CStringTokenizer tokenizer(text, ';');
    for (tokenizer.First(); !tokenizer.IsAtEnd(); tokenizer.Next())
        parts.push_back(tokenizer.GetToken());
    return parts;
}

Core::CCharString JoinText(std::initializer_list<const char*> parts) {
    Core::CCharString text;
    for (const char* const part : parts)
        text.Append(part);
    return text;
}

CSkinModelFactory::CSkinModelFactory(Core::IMessageLog& log, CSkinParser& parser, ISkinModel& model,
                                     ISkinModel* lookupModel, IModelScriptHost* scripts)
    : log_(log), parser_(parser), model_(model), lookupModel_(lookupModel), scripts_(scripts) {
    RegisterParseHandlers();
}

CSkinModelFactory::~CSkinModelFactory() = default;

void CSkinModelFactory::Reset() {
    persistentIds_.clear();
    exposedIds_.clear();
    forEachSourceCommands_.clear();
    countCommands_.clear();
    linkCommands_.clear();
    preParsed_ = false;
}

void CSkinModelFactory::ApplyVariables() {
    const auto names = variables_.CreateNamesIterator();
    for (names->First(); !names->IsDone(); names->Next())
        parser_.SetVariable(names->GetCurrent(), variables_.GetAttribute(names->GetCurrent()));
}

// An object counts as used if an element refers to it, or if its own element makes it persistent or exposed.
bool CSkinModelFactory::PreParseElement(const CModelElement& element, const Attributes& attributes) {
    const bool ok = !element.preParse || element.preParse(*this, attributes);
    for (const char* const reference : element.references)
        if (reference) MarkUsedList(attributes.GetAttribute(reference));
    if (IsAttributeEqual(attributes, "persistent", "true") || IsAttributeEqual(attributes, "exposed", "true"))
        MarkObjectUsed(attributes, "id");
    return ok;
}

void CSkinModelFactory::RegisterPreParseHandlers() {
    parser_.RegisterStartElementHandler("MODEL", [](const Attributes&) { return true; });
    for (const auto elements : {ModelObjectElements, ModelLinkElements})
        for (const CModelElement& element : elements)
            parser_.RegisterStartElementHandler(element.name, [this, &element](const Attributes& attributes) {
                return PreParseElement(element, attributes);
            });
    for (const char* const name : {"COLLECTION", "FOREACH"}) {
        parser_.RegisterStartElementHandler(name, this, &CSkinModelFactory::OnPreParseCollectionStart);
        parser_.RegisterEndElementHandler(name, this, &CSkinModelFactory::OnPreParseCollectionEnd);
    }
}

void CSkinModelFactory::RegisterParseHandlers() {
    parser_.RegisterStartElementHandler("MODEL", this, &CSkinModelFactory::OnModelStart);
    parser_.RegisterEndElementHandler("MODEL", this, &CSkinModelFactory::OnModelEnd);
    for (const auto elements : {ModelObjectElements, ModelLinkElements})
        for (const CModelElement& element : elements)
            parser_.RegisterStartElementHandler(element.name, [this, &element](const Attributes& attributes) {
                return element.parse(*this, attributes);
            });
    parser_.RegisterStartElementHandler("COLLECTION", this, &CSkinModelFactory::OnCollectionStart);
    parser_.RegisterStartElementHandler("FOREACH", this, &CSkinModelFactory::OnForEachStart);
    for (const char* const name : {"COLLECTION", "FOREACH"})
        parser_.RegisterEndElementHandler(name, this, &CSkinModelFactory::OnCollectionEnd);
}

bool CSkinModelFactory::PreParse(CParse parse, const char* source) {
    PreparePass("Pre-Parsing the model...");
    RegisterPreParseHandlers();
    preParsed_ = (parser_.*parse)(source);
    return preParsed_;
}

bool CSkinModelFactory::Parse(CParse parse, const char* source, bool withFirstPass) {
    bool ok = true;
    // A caller may have run the first pass itself, to find out which of its own objects the file uses. All
    // objects of the file are then created, as without a first pass.
    if (withFirstPass && !preParsed_)
        ok = PreParse(parse, source);
    else
        GetUsedNames().AddUsedName("*"); // matches every name, so that all objects are created
    if (ok) {
        PreparePass("Parsing the model...");
        RegisterParseHandlers();
        ok = (parser_.*parse)(source); // calls ParseFile or ParseString
    }
    if (!ok) log_.Log(Core::MessageError, "Fatal error: model parsing failed", 0);
    return ok;
}

void CSkinModelFactory::PreparePass(const char* message) {
    parser_.Reset();
    parser_.SetRootElement("MODEL");
    log_.Log(Core::MessageInformation, message, 0);
    ApplyVariables();
}

void CSkinModelFactory::ApplyRefreshTimes(const Attributes& attributes) {
    const int commonMs = GetAttributeAsInt(attributes, "refresh_time_ms", NotSet);
    model_.GetObjects().ForEach([&](const char* id, Runtime::IDynamicObject& object) {
        auto* const timed = Runtime::Query<System::IRefreshTime>(object);
        if (!timed) return;
        // For example, "level_refresh_time" is only for the object "level".
        int ms = GetAttributeAsInt(attributes, JoinText({id, "_refresh_time"}).GetString(), NotSet);
        if (ms == NotSet) ms = commonMs;
        if (ms != NotSet) timed->SetRefreshTime(ms);
    });
}

bool CSkinModelFactory::OnModelStart(const Attributes& attributes) {
    ApplyRefreshTimes(attributes);
    model_.SetId(attributes.GetAttribute("id"));
    // The items of collections find this parameter in the surrounding model.
    if (!IsCollectionItem() && GetUsedNames().GetParamUsage("alive")) {
        const CPropertyInfo property{
            .name = "alive", .type = DataModel::Objects::ParamBoolean, .values = "asleep;alive"};
        constexpr double asleep = 0;
        const auto info = DescribeProperty(property.name, property, asleep);
        auto alive = DataModel::CreateConstCaptureValueWrapper(&model_, info, &ISkinModel::IsEnabled,
                                                               {&model_.GetEnableChangedEvent()});
        model_.AddParam("alive", alive.release(), UseObject | UseInfo | UseDefault, OwnedByModel);
    }
    return true;
}

bool CSkinModelFactory::OnModelEnd() {
    const Core::CChainStep load(Core::CChainStep::MaxStepsOfLoad); // limits the work of links and formulas
    const auto logStep = [this](const char* text) { log_.Log(Core::MessageInformation, text, 0); };
    bool ok = true;
    constexpr bool ownedByLookupModel = false;
    const bool isCollectionItem = IsCollectionItem();
    if (isCollectionItem) // its objects are known in the surrounding model, too
        model_.GetObjects().ForEach([&](const char* id, Runtime::IDynamicObject& object) {
            ok &= lookupModel_->GetObjects().AddObject(id, &object, ownedByLookupModel);
        });

    // All commands are executed, even if earlier ones fail.
    logStep("Pre-Linking objects (managing dynamic collections)...");
    ok &= RunAll(forEachSourceCommands_);
    logStep("Setting up collections count...");
    // Creates the items of each COLLECTION, because the links below may refer to their objects.
    const auto setCounts = [this] {
        for (auto& command : std::exchange(countCommands_, {}))
            command->Execute();
    };
    GetObjects().RunAndReportMissing(setCounts, log_);
    logStep("Linking objects...");
    ok &= RunAll(linkCommands_);

    logStep("Storing objects information...");
    ApplyPersistenceFlags();
    if (!isCollectionItem && scripts_) scripts_->OnModelComplete();

    logStep("Cleaning...");
    Reset();
    if (enableAtEnd_) // otherwise, the caller enables the model later
        GetObjects().RunAndReportMissing([this] { model_.SetEnabled(true); }, log_);
    if (!isCollectionItem && Core::CChainStep::WasAnythingRefused())
        log_.Log(Core::MessageWarning, CLoadLimits::TooManyChanges, 0);
    return ok;
}

void CSkinModelFactory::ApplyPersistenceFlags() {
    const auto warn = [this](const Core::CCharString& id, const char* text) {
        log_.Log(Core::MessageWarning, JoinText({id.GetString(), text}).GetString(), 0);
    };
    for (const Core::CCharString& id : persistentIds_) {
        bool ok = model_.MakePersistent(id.GetString(), ChangesAreEdits);
        if (!IsCollectionItem()) // an item that is created again runs this function again
            MakeLaterObjectsPersistent(id);
        else if (ok) // the surrounding model saves the values of its collection items
            ok = lookupModel_->MakePersistent(id.GetString(), ChangesAreEdits);
        if (!ok) warn(id, ": cannot make object persistent (already persistent or unknown object).");
    }
    for (const Core::CCharString& id : exposedIds_)
        if (!model_.ExposeObject(id.GetString()))
            warn(id, ": cannot expose object (already exposed or unknown object).");
}

// Collection items may be removed and created again. Their new objects then have to be made persistent, too.
void CSkinModelFactory::MakeLaterObjectsPersistent(const Core::CCharString& id) {
    auto listener = std::make_shared<Core::CFunctionCommand>(
        [&model = model_, id] { model.MakePersistent(id.GetString(), ChangesAreEdits); });
    model_.GetObjects().AddNameListener(id.GetString(), listener);
    model_.KeepUntilDisconnected(std::move(listener));
}

bool CSkinModelFactory::RegisterCustomActionFactory(const char* type, ICustomActionFactory* factory,
                                                    bool owned) {
    factory->SetMessageLog(&log_);
    auto parser = std::make_shared<CCustomActionParser>(type, factory, owned);
    return customActions_->try_emplace(type, std::move(parser)).second;
}

CCustomActionParser* CSkinModelFactory::FindCustomAction(const Attributes& attributes) {
    const char* const type = attributes.GetAttribute("type");
    const auto found = customActions_->find(type ? type : "");
    if (found != customActions_->end()) return found->second.get();
    log_.Log(Core::MessageError, JoinText({type, ": unkown action type"}).GetString(), 0);
    return nullptr;
}

void CSkinModelFactory::MarkObjectUsed(const Attributes& attributes, const char* attribute) {
    if (const char* const id = attributes.GetAttribute(attribute)) GetUsedNames().AddUsedName(id);
}

void CSkinModelFactory::MarkUsedList(const char* ids) {
    if (!ids) return;
    for (const Core::CCharString& id : SplitList(ids))
        GetUsedNames().AddUsedName(id.GetString());
}

} // namespace Ardel::AppEngine
