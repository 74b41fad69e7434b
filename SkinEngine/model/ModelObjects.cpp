// Creates the objects that the elements in MODEL declare: parameters, curves, strings, actions and others.
#include "SkinEngine/action/CustomActionParser.h"
#include "SkinEngine/action/OpenUrlCommand.h"
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/CaptureSurfaceFromCurveOverTime.h"
#include "datamodel/CurveFromParamOverTime.h"
#include "datamodel/CurveValueParam.h"
#include "datamodel/ParametrizedCaptureObject.h"
#include "datamodel/links/CaptureParamAnimation.h"
#include "foundation/functions/ConstantFunction.h"
#include "math/formula/Formula.h"

#include <cstring>

namespace Ardel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;

namespace {

using Factory = CSkinModelFactory;
using Attributes = Containers::IConstNamedAttributes;

bool Fail(Factory& factory, const char* message) {
    factory.GetMessageLog().Log(Core::MessageError, message, 0);
    return false;
}

bool IsEmpty(const char* text) { return !text || !*text; }

const char* GetText(const Attributes& attributes, const char* name, const char* defaultText) {
    const char* const text = attributes.GetAttribute(name);
    return text ? text : defaultText;
}

// An attribute can contain a text in single quotes or else the identifier of a string object.
bool IsQuotedLiteral(const char* text) {
    const size_t length = std::strlen(text);
    return length >= 2 && text[0] == '\'' && text[length - 1] == '\'';
}

bool CreateParam(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create parameter, id field is empty.");
    const int usage = factory.GetUsedNames().GetParamUsage(id);
    if (!usage) return true; // nothing uses the parameter
    auto* const param = new CCaptureParam;
    const bool ok = factory.ReadParamInfo(param->GetInfo(), attributes);
    param->SetValue(param->GetInfo().GetDefaultValue());
    ISkinModel& model = factory.GetModel();
    if (!model.AddParam(id, param, usage, OwnedByModel)) return false;
    factory.ReadPersistenceFlags(id, attributes);

    const char* const script = attributes.GetAttribute("on_value_changed_script");
    if (factory.GetScriptHost() && script)
        if (Core::ICommand* const command = factory.GetScriptHost()->CreateCommand(id, script))
            // Runs the script whenever the value changes.
            Adopt(model,
                  std::make_unique<CoreUtilities::CCallbackHelper>(&param->GetValueChangedEvent(), command));
    return ok;
}

bool ReadInfo(Factory& factory, const Attributes& attributes, CParamInfo& info) {
    return factory.ReadParamInfo(info, attributes);
}
bool ReadInfo(Factory& factory, const Attributes& attributes, CCurveInfo& info) {
    const bool ok = factory.ReadParamInfo(info.GetXParamInfo(), attributes, "x_");
    return factory.ReadParamInfo(info.GetYParamInfo(), attributes, "y_") && ok;
}
bool ReadInfo(Factory& factory, const Attributes& attributes, CSurfaceInfo& info) {
    bool ok = factory.ReadParamInfo(info.GetXParamInfo(), attributes, "x_");
    ok &= factory.ReadParamInfo(info.GetYParamInfo(), attributes, "y_");
    return factory.ReadParamInfo(info.GetZParamInfo(), attributes, "z_") && ok;
}

bool CreateCurve(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create curve, id field is empty.");
    const int usage = factory.GetUsedNames().GetCurveUsage(id);
    if (!usage) return true; // nothing uses the curve
    auto* const curve = new CCaptureCurve;
    const bool ok = ReadInfo(factory, attributes, curve->GetInfo());
    curve->SetValue(Math::CConstantFunction(curve->GetInfo().GetYParamInfo().GetDefaultValue()));
    if (!factory.GetModel().AddCurve(id, curve, usage, OwnedByModel)) return false;
    factory.ReadPersistenceFlags(id, attributes);
    return ok;
}

bool CreateString(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create string, id field is empty.");
    const int usage = factory.GetUsedNames().GetStringUsage(id);
    if (!usage) return true; // nothing uses the string
    auto* const string = new CCaptureString;
    string->GetInfo().SetDefaultValue(attributes.GetAttribute("default"));
    factory.ReadObjectInfo(string->GetInfo(), attributes);
    string->SetValue(string->GetInfo().GetDefaultValue());
    if (factory.GetModel().AddString(id, string, usage, OwnedByModel))
        factory.ReadPersistenceFlags(id, attributes);
    return true; // the element doesn't fail if its name is taken
}

bool CreateProperty(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create property, id field is empty.");
    const int usage = factory.GetUsedNames().GetCustomPropertyUsage(id);
    if (!usage) return true; // nothing uses the property
    auto* const property = new CCaptureCustomProperty;
    factory.ReadObjectInfo(property->GetInfo(), attributes);
    if (factory.GetModel().AddCustomProperty(id, property, usage, OwnedByModel))
        factory.ReadPersistenceFlags(id, attributes);
    return true; // the element doesn't fail if its name is taken
}

template <class Source, class Object>
void ConnectFormulaInputs(Factory& factory, Object* object,
                          std::unique_ptr<Containers::IConstValueIterator<const char*>> names) {
    for (names->First(); !names->IsDone(); names->Next()) {
        const Core::CCharString name(names->GetCurrent());
        factory.Connect<Source>(name.GetString(), [object, name](Source* source) {
            if (source)
                object->SetSource(name.GetString(), *source);
            else
                object->template RemoveSource<Source>(name.GetString());
        });
    }
}

template <class Kind, class Object, class Formula>
bool AddFormula(Factory& factory, const Attributes& attributes, std::unique_ptr<Formula> ownedFormula) {
    const char* const id = attributes.GetAttribute("id");
    const int usage = GetUsage<Kind>(&factory.GetUsedNames(), id);
    if (!usage) return true;                // nothing uses the id, so the object isn't needed
    const Formula& formula = *ownedFormula; // remains valid, since the object keeps the formula
    auto* const object = new Object(std::move(ownedFormula));
    const bool isInfoValid = ReadInfo(factory, attributes, object->GetInfo());
    // The model takes over the object, even if the id is already taken. Add then returns false.
    if (!factory.GetModel().Add<Kind>(id, object, usage, OwnedByModel)) return false;
    factory.ReadPersistenceFlags(id, attributes);
    ConnectFormulaInputs<IConstCaptureParam>(factory, object, formula.CreateParametersIterator());
    ConnectFormulaInputs<IConstCaptureCurve>(factory, object, formula.CreateFunctionParametersIterator());
    ConnectFormulaInputs<IConstCaptureSurface>(factory, object,
                                               formula.CreateBinaryFunctionParametersIterator());
    return isInfoValid;
}

const char* GetFormulaText(const Attributes& attributes) {
    CLoadLimits::ForThisThread().elements += CLoadLimits::FormulaCost; // the caller will parse the formula
    return attributes.GetAttribute("formula");
}

auto ReadFormulaParam(const Attributes& attributes) {
    return Math::CreateParametrizedConstantFromFormula(GetFormulaText(attributes));
}
auto ReadFormulaCurve(const Attributes& attributes) {
    return Math::CreateParametrizedFunctionFromFormula(GetFormulaText(attributes),
                                                       GetText(attributes, "variable", "x"));
}
auto ReadFormulaSurface(const Attributes& attributes) {
    return Math::CreateParametrizedBinaryFunctionFromFormula(GetFormulaText(attributes),
                                                             GetText(attributes, "x_variable", "x"),
                                                             GetText(attributes, "y_variable", "y"));
}

bool CreateFormulaParam(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create param, id field is empty.");
    auto formula = ReadFormulaParam(attributes);
    if (!formula) return Fail(factory, "Cannot create param, invalid formula.");
    return AddFormula<CParamKind, CFormulaParam>(factory, attributes, std::move(formula));
}

bool CreateFormulaCurve(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create curve, id field is empty.");
    auto formula = ReadFormulaCurve(attributes);
    if (!formula) return Fail(factory, "Cannot create curve, invalid formula.");
    return AddFormula<CCurveKind, CFormulaCurve>(factory, attributes, std::move(formula));
}

bool CreateFormulaSurface(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create surface, id field is empty.");
    auto formula = ReadFormulaSurface(attributes);
    if (!formula) return Fail(factory, "Cannot create surface, invalid formula.");
    return AddFormula<CSurfaceKind, CFormulaSurface>(factory, attributes, std::move(formula));
}

template <class Names>
void MarkNamesUsed(Factory& factory, std::unique_ptr<Names> names) {
    for (names->First(); !names->IsDone(); names->Next())
        factory.GetUsedNames().AddUsedName(names->GetCurrent());
}

template <class Formula>
bool MarkFormulaNamesUsed(Factory& factory, const Attributes& attributes, std::unique_ptr<Formula> formula) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return true; // the second pass reports this
    if (!formula)
        return Fail(factory, JoinText({id, ": cannot create object (invalid formula)"}).GetString());
    MarkNamesUsed(factory, formula->CreateParametersIterator());
    MarkNamesUsed(factory, formula->CreateFunctionParametersIterator());
    MarkNamesUsed(factory, formula->CreateBinaryFunctionParametersIterator());
    return true;
}

bool PreParseFormulaParam(Factory& factory, const Attributes& attributes) {
    return MarkFormulaNamesUsed(factory, attributes, ReadFormulaParam(attributes));
}
bool PreParseFormulaCurve(Factory& factory, const Attributes& attributes) {
    return MarkFormulaNamesUsed(factory, attributes, ReadFormulaCurve(attributes));
}
bool PreParseFormulaSurface(Factory& factory, const Attributes& attributes) {
    return MarkFormulaNamesUsed(factory, attributes, ReadFormulaSurface(attributes));
}

// Returns false if the attribute is missing. The callers then don't connect the object's remaining inputs.
template <class Source, class Object>
bool ConnectInput(Factory& factory, const Attributes& attributes, const char* attribute, Object* object,
                  void (Object::*set)(Source*)) {
    const char* const id = attributes.GetAttribute(attribute);
    if (id) factory.Connect<Source>(id, [object, set](Source* source) { (object->*set)(source); });
    return id != nullptr;
}

bool CreateCurveValueParam(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create curve, id field is empty.");
    const int usage = factory.GetUsedNames().GetParamUsage(id);
    if (!usage) return true; // nothing uses the parameter
    using CObject = CCaptureCurveValueParam;
    ISkinModel& model = factory.GetModel();
    auto* const param = new CObject(&model.GetNotFoundCurve(), &model.GetNotFoundParam());
    if (!model.AddParam(id, param, usage, OwnedByModel)) return false;
    const bool hasAllInputs = ConnectInput(factory, attributes, "curve_id", param, &CObject::SetCurve) &&
                              ConnectInput(factory, attributes, "x_param_id", param, &CObject::SetXParam);
    return hasAllInputs || Fail(factory, "Cannot create curve, an id field is missing.");
}

bool CreateSurfaceValueParam(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create surface, id field is empty.");
    const int usage = factory.GetUsedNames().GetParamUsage(id);
    if (!usage) return true; // nothing uses the parameter
    using CObject = CCaptureSurfaceValueParam;
    ISkinModel& model = factory.GetModel();
    auto* const param =
        new CObject(&model.GetNotFoundSurface(), &model.GetNotFoundParam(), &model.GetNotFoundParam());
    if (!model.AddParam(id, param, usage, OwnedByModel)) return false;
    const bool hasAllInputs = ConnectInput(factory, attributes, "surface_id", param, &CObject::SetSurface) &&
                              ConnectInput(factory, attributes, "x_param_id", param, &CObject::SetXParam) &&
                              ConnectInput(factory, attributes, "y_param_id", param, &CObject::SetYParam);
    return hasAllInputs || Fail(factory, "Cannot create surface, an id field is missing.");
}

bool CreateParamAnimator(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    const char* const target = attributes.GetAttribute("param_id");
    if (IsEmpty(id) || IsEmpty(target))
        return Fail(factory, "Cannot create parameter animator, id field is empty.");
    const int usage = factory.GetUsedNames().GetParamUsage(id);
    if (!usage) return true; // nothing uses the animator
    ISkinModel& model = factory.GetModel();
    auto* const animator = new CCaptureParamAnimation(model.GetTimerProvider());
    if (!model.AddParam(id, animator, usage, OwnedByModel)) return false;
    factory.ReadPersistenceFlags(id, attributes);
    // The animator is also a link to its target. The model pauses it like other links, and already owns it.
    model.AddLink({animator, {id}, {target}}, !OwnedByModel);
    factory.Connect<ICaptureParam>(target, [animator](ICaptureParam* param) {
        if (param)
            animator->Connect(*param);
        else
            animator->Disconnect();
    });
    bool ok = factory.SetUpRefreshTimeProperty(*animator, attributes);
    ok &= factory.SetUpEnabledProperty(*animator, attributes);
    if (const int ms = GetAttributeAsInt(attributes, "duration_ms", NotSet); ms != NotSet)
        animator->SetDuration(ms);
    return ok;
}

// A recorder makes a curve from the latest values of a parameter, or a surface from those of a curve.
// `Source` is what it records, for example IConstCaptureParam, and `Kind` is what it makes, for example
// CCurveKind. While the source doesn't exist, it records `placeholder`.
template <class Kind, class Source, class Recorder>
bool CreateRecorder(Factory& factory, const Attributes& attributes, Source& placeholder,
                    const char* sourceAttribute, void (Recorder::*setSource)(Source&)) {
    const char* const id = attributes.GetAttribute("id");
    const int usage = GetUsage<Kind>(&factory.GetUsedNames(), id);
    // The "paused" parameter needs the recorder even if nothing else uses it.
    const bool isPausedUsed = !factory.FindUsedProperty(attributes, NoPrefix, "paused").IsEmpty();
    if (!usage && !isPausedUsed) return true;
    ISkinModel& model = factory.GetModel();
    auto* const recorder = new Recorder(placeholder, model.GetTimerProvider());
    constexpr int defaultDurationMs = 5000;
    recorder->SetDuration(GetAttributeAsInt(attributes, "duration_ms", defaultDurationMs));
    const bool ok = factory.SetUpRefreshTimeProperty(*recorder, attributes);
    recorder->GetInfo().SetDescription(attributes.GetAttribute("comment"));
    recorder->GetInfo().SetName(attributes.GetAttribute("name"));
    recorder->SetPaused(IsAttributeEqual(attributes, "paused", "true"));
    if (!model.Add<Kind>(id, recorder, usage, OwnedByModel)) return false;
    factory.ReadPersistenceFlags(id, attributes);
    if (const char* const source = attributes.GetAttribute(sourceAttribute))
        factory.Connect<Source>(source, [recorder, setSource, &placeholder](Source* found) {
            (recorder->*setSource)(found ? *found : placeholder);
        });
    else
        factory.GetMessageLog().Log(
            Core::MessageWarning,
            JoinText({factory.GetCurrentElement(), ": ", sourceAttribute, " attribute is missing."})
                .GetString(),
            0);
    return ok && ExposeProperty(factory, attributes, NoPrefix,
                                {.name = "paused", .type = ParamBoolean, .values = "running;paused"},
                                *recorder, &Recorder::IsPaused, &Recorder::SetPaused);
}

bool CreateCurveFromParamOverTime(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create curve, id field is empty.");
    return CreateRecorder<CCurveKind, IConstCaptureParam>(factory, attributes,
                                                          factory.GetModel().GetNotFoundParam(), "param_id",
                                                          &CCurveFromParamOverTime::SetParam);
}

bool CreateSurfaceFromCurveOverTime(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return false;
    return CreateRecorder<CSurfaceKind, IConstCaptureCurve>(factory, attributes,
                                                            factory.GetModel().GetNotFoundCurve(), "curve_id",
                                                            &CCaptureSurfaceFromCurveOverTime::SetCurve);
}

bool CreateFunctionInvokeAction(Factory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (IsEmpty(id)) return Fail(factory, "Cannot create action, id field is empty.");
    if (!factory.GetUsedNames().GetActionUsage(id)) return true; // nothing uses the action
    const char* const function = attributes.GetAttribute("function");
    if (IsEmpty(function)) return Fail(factory, "Cannot create action, 'function' field is empty.");
    if (!Core::AreStringsEqual(function, "OpenUrl"))
        return Fail(factory, JoinText({function, ": unkown function"}).GetString());
    const char* const url = attributes.GetAttribute("arg_url");
    if (!url) return Fail(factory, "Cannot create action, 'arg_url' field is empty.");

    ISkinModel& model = factory.GetModel();
    auto* const command = new COpenUrlFunctionWrapperCommand; // the action will own it
    model.AddDisconnectable(command, !OwnedByModel);          // the model only disconnects it
    if (IsQuotedLiteral(url)) {
        Core::CCharString text; // without the quotes
        text.AppendChars(url + 1, Core::StringLength(url) - 2);
        command->Connect(Adopt(model, std::make_unique<CConstCaptureString>(text.GetString())));
    } else {
        const char* const stringId = url;
        factory.Connect<IConstCaptureString>(
            stringId, [command](IConstCaptureString* string) { command->Connect(string); });
    }
    constexpr bool ownedByAction = true;
    return model.AddAction(id, new CAction(command, ownedByAction), OwnedByModel);
}

bool PreParseFunctionInvokeAction(Factory& factory, const Attributes& attributes) {
    const char* const url = attributes.GetAttribute("arg_url");
    if (IsAttributeEqual(attributes, "function", "OpenUrl") && url && !IsQuotedLiteral(url))
        factory.MarkObjectUsed(attributes, "arg_url");
    return true;
}

// Returns true even if Parse fails: it has then logged an error, which is enough to make the load fail.
bool CreateAction(Factory& factory, const Attributes& attributes) {
    CCustomActionParser* const parser = factory.FindCustomAction(attributes);
    if (parser) parser->Parse(factory, attributes);
    return parser != nullptr;
}
bool PreParseAction(Factory& factory, const Attributes& attributes) {
    CCustomActionParser* const parser = factory.FindCustomAction(attributes);
    if (parser) parser->PreParse(factory, attributes);
    return parser != nullptr;
}

bool AddPersistentObjects(Factory& factory, const Attributes& attributes) {
    const char* const ids = GetText(attributes, "param_ids", attributes.GetAttribute("object_ids"));
    if (IsEmpty(ids)) return true;
    for (const Core::CCharString& id : SplitList(ids))
        factory.AddPersistentId(id.GetString());
    return true;
}

bool AddExposedObjects(Factory& factory, const Attributes& attributes) {
    const char* const ids = attributes.GetAttribute("object_ids");
    if (IsEmpty(ids)) return true;
    for (const Core::CCharString& id : SplitList(ids))
        factory.AddExposedId(id.GetString());
    return true;
}

// clang-format off
constexpr CModelElement ModelObjectTable[] = {
    {"PARAM", CreateParam, {}, nullptr},
    {"CURVE", CreateCurve, {}, nullptr},
    {"STRING", CreateString, {}, nullptr},
    {"PROPERTY", CreateProperty, {}, nullptr},
    {"FORMULA_PARAM", CreateFormulaParam, {}, PreParseFormulaParam},
    {"FORMULA_CURVE", CreateFormulaCurve, {}, PreParseFormulaCurve},
    {"FORMULA_SURFACE", CreateFormulaSurface, {}, PreParseFormulaSurface},
    {"CURVE_VALUE_PARAM", CreateCurveValueParam, {"curve_id", "x_param_id"}, nullptr},
    {"SURFACE_VALUE_PARAM", CreateSurfaceValueParam, {"surface_id", "x_param_id", "y_param_id"}, nullptr},
    {"PARAM_ANIMATOR", CreateParamAnimator, {"param_id"}, nullptr},
    {"CURVE_FROM_PARAM_OVER_TIME", CreateCurveFromParamOverTime, {"param_id"}, nullptr},
    {"SURFACE_FROM_CURVE_OVER_TIME", CreateSurfaceFromCurveOverTime, {"curve_id"}, nullptr},
    {"FUNCTION_INVOKE_ACTION", CreateFunctionInvokeAction, {}, PreParseFunctionInvokeAction},
    {"ACTION", CreateAction, {}, PreParseAction},
    {"PERSISTENT_PARAMS", AddPersistentObjects, {"object_ids", "param_ids"}, nullptr},
    {"PERSISTENT_OBJECTS", AddPersistentObjects, {"object_ids", "param_ids"}, nullptr},
    {"EXPOSED_OBJECTS", AddExposedObjects, {"object_ids", "param_ids"}, nullptr},
};
// clang-format on

} // namespace

const std::span<const CModelElement> ModelObjectElements(ModelObjectTable);

} // namespace Ardel::AppEngine
