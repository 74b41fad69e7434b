// The elements of MODEL that link objects. Unlike objects, links are created even if nothing refers to them.
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/links/CaptureParamConnection.h"
#include "datamodel/links/CaptureParamLink.h"
#include "datamodel/links/CaptureParamTimeLink.h"
#include "datamodel/links/CaptureParamToStringLink.h"
#include "datamodel/links/MultipleCaptureCurveLink.h"
#include "datamodel/links/MultipleCaptureParamLink.h"
#include "datamodel/links/MultipleCaptureStringLink.h"
#include "math/formula/Formula.h"

namespace Ardel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;

namespace {

using Factory = CSkinModelFactory;
using Attributes = Containers::IConstNamedAttributes;

template <class Link>
void ReadTrigger(Link& link, const Attributes& attributes) {
    link.SetTriggerOnModify(IsAttributeEqual(attributes, "trigger_condition", "modify"));
}

// Logs an error and returns null if "from" or "to" is missing.
template <class Link, class... A>
Link* AddLink(Factory& factory, const Attributes& attributes, A&&... arguments) {
    const char* from;
    const char* to;
    if (!factory.ReadLinkEnds(attributes, from, to)) return nullptr;
    auto* const link = new Link(std::forward<A>(arguments)...);
    factory.GetModel().AddLink({link, {from}, {to}, attributes.GetAttribute("id")}, OwnedByModel);
    ReadTrigger(*link, attributes);
    factory.Connect<typename Link::Source>(from, [link](auto* source) { link->SetSource(source); });
    factory.Connect<typename Link::Destination>(to, [link](auto* target) { link->SetDestination(target); });
    return link;
}

template <class Link>
bool SetUpModeProperty(Factory& factory, const Attributes& attributes, Link& link) {
    return ExposeProperty(factory, attributes, NoPrefix,
                          {.name = "mode", .type = ParamBoolean, .values = "normal;diff"}, link,
                          &Link::IsRelative, &Link::SetRelative);
}

template <class Link>
bool CreateLink(Factory& factory, const Attributes& attributes) {
    Link* const link = AddLink<Link>(factory, attributes);
    return link && factory.SetUpEnabledProperty(*link, attributes);
}

bool SetFormula(Factory& factory, CCaptureParamLink& link, const char* formula, const char* variable) {
    // Parsing takes time, so a formula counts as several elements (see CLoadLimits).
    CLoadLimits::ForThisThread().elements += CLoadLimits::FormulaCost;
    auto curve = Math::CreateFunctionFromFormula(formula, variable ? variable : "x");
    if (!curve) {
        Core::IMessageLog& log = factory.GetMessageLog();
        log.Log(Core::MessageError, "Cannot create curve for link, invalid formula.", 0);
        const std::string details = std::string("PARAM_LINK:'") + formula + "' is an invalid formula.";
        log.Log(Core::MessageError, details.c_str(), 0);
        return false;
    }
    constexpr bool ownedByLink = true;
    link.SetResponseFunction(curve.release(), ownedByLink);
    return true;
}

bool CreateParamLink(Factory& factory, const Attributes& attributes) {
    auto* const link = AddLink<CCaptureParamLink>(factory, attributes);
    if (!link) return false;
    link->SetRelative(IsAttributeEqual(attributes, "mode", "diff"));
    bool ok = true;
    if (const char* const formula = attributes.GetAttribute("formula"))
        ok = SetFormula(factory, *link, formula, attributes.GetAttribute("variable"));
    else
        link->SetResponseCurve(ParseParamValueCurve(attributes, "response_curve"));
    ok &= factory.SetUpReverseProperty(*link, attributes);
    ok &= factory.SetUpEnabledProperty(*link, attributes);
    link->SetNormalized(IsAttributeEqual(attributes, "normalized", "true"));
    return ok && SetUpModeProperty(factory, attributes, *link);
}

bool CreateParamToStringLink(Factory& factory, const Attributes& attributes) {
    auto* const link = AddLink<CCaptureParamToStringLink>(factory, attributes);
    if (!link) return false;
    const bool ok = factory.SetUpEnabledProperty(*link, attributes);
    factory.ConfigureValueToText(link->GetFormatter(), attributes);
    return ok;
}

bool CreateParamAnimatedLink(Factory& factory, const Attributes& attributes) {
    auto* const link =
        AddLink<CCaptureParamTimeLink>(factory, attributes, factory.GetModel().GetTimerProvider());
    if (!link) return false;
    const bool ok = factory.SetUpRefreshTimeProperty(*link, attributes);
    if (const int ms = GetAttributeAsInt(attributes, "duration_ms", NotSet); ms != NotSet)
        link->SetDuration(ms);
    return factory.SetUpEnabledProperty(*link, attributes) && ok;
}

bool CreateParamConnection(Factory& factory, const Attributes& attributes) {
    const char* id1;
    const char* id2;
    if (!factory.ReadConnectionEnds(attributes, id1, id2)) return false;
    auto* const link = new CCaptureParamConnection;
    factory.GetModel().AddLink({link, {id1}, {id2}, attributes.GetAttribute("id")}, OwnedByModel);
    factory.Connect<ICaptureParam>(id1, [link](ICaptureParam* param) { link->SetFirst(param); });
    factory.Connect<ICaptureParam>(id2, [link](ICaptureParam* param) { link->SetSecond(param); });
    link->SetResponseCurve(ParseParamValueCurve(attributes, "response_curve"));
    link->SetRelative(IsAttributeEqual(attributes, "mode", "diff"));
    link->SetConstraint(!IsAttributeEqual(attributes, "constraint", "false"));
    bool ok = factory.SetUpReverseProperty(*link, attributes);
    ok &= factory.SetUpEnabledProperty(*link, attributes);
    link->SetNormalized(IsAttributeEqual(attributes, "normalized", "true"));
    return ok && SetUpModeProperty(factory, attributes, *link);
}

// Each function below is called with its object as soon as that exists, and with null when it is removed. If
// the object is created again, for example with its collection item, it gets its previous place: the order
// matters, for example when curves are subtracted.
template <class Link>
void ConnectMultiLink(Factory& factory, Link* link, const CModelLink& ends) {
    using Source = typename Link::Source;
    using Target = typename Link::Destination;
    for (int place = 0; place < static_cast<int>(ends.from.size()); ++place)
        factory.Connect<Source>(ends.from[place].GetString(), [link, place](Source* source) {
            link->RemoveSource(place);
            link->AddSource(source, place); // ignores null
        });
    for (int place = 0; place < static_cast<int>(ends.to.size()); ++place)
        factory.Connect<Target>(ends.to[place].GetString(), [link, place](Target* target) {
            link->RemoveDestination(place);
            link->AddDestination(target, place); // ignores null
        });
}

template <class Link>
struct TNewMultiLink {
    Link* link;
    bool ok;
};

// If "from" or "to" is missing, `ok` is false. The link is created nevertheless, but connects nothing.
template <class Link>
TNewMultiLink<Link> AddMultiLink(Factory& factory, const Attributes& attributes) {
    auto* const link = new Link;
    const char* from;
    const char* to;
    const bool hasEnds = factory.ReadLinkEnds(attributes, from, to);
    const CModelLink ends = {link, SplitList(hasEnds ? from : ""), SplitList(hasEnds ? to : ""),
                             attributes.GetAttribute("id")};
    factory.GetModel().AddLink(ends, OwnedByModel);
    ReadTrigger(*link, attributes);
    if (!hasEnds) return {link, false};
    ConnectMultiLink(factory, link, ends);
    return {link, factory.SetUpEnabledProperty(*link, attributes)};
}

bool CreateParamMultiLink(Factory& factory, const Attributes& attributes) {
    auto [link, ok] = AddMultiLink<CMultipleCaptureParamLink>(factory, attributes);
    link->SetCombineFunction(FindReduction(attributes.GetAttribute("mux_function")));
    link->SetNormalized(IsAttributeEqual(attributes, "normalized", "true"));
    ok &= factory.SetUpReverseProperty(*link, attributes);
    if (attributes.GetAttribute("trigger_min")) {
        link->SetTriggerMin(GetAttributeAsDouble(attributes, "trigger_min", 0));
        link->SetUseTriggerMin(true);
    }
    if (attributes.GetAttribute("trigger_max")) {
        link->SetTriggerMax(GetAttributeAsDouble(attributes, "trigger_max", 0));
        link->SetUseTriggerMax(true);
    }
    return ok;
}

template <Math::CBinary* F>
void SetOperation(CMultipleCaptureCurveLink& link) {
    link.SetOperation(Math::TFunctionsOperation<F>());
}
constexpr struct {
    const char* name;
    void (*set)(CMultipleCaptureCurveLink&);
} CurveOperations[] = {
    {"+", SetOperation<Math::FunctionsLibrary::Sum>},
    {"-", SetOperation<Math::FunctionsLibrary::Difference>},
    {"/", SetOperation<Math::FunctionsLibrary::Division>},
    {"*", SetOperation<Math::FunctionsLibrary::Product>},
};

bool CreateCurveMultiLink(Factory& factory, const Attributes& attributes) {
    const auto [link, ok] = AddMultiLink<CMultipleCaptureCurveLink>(factory, attributes);
    for (const auto& operation : CurveOperations)
        if (IsAttributeEqual(attributes, "mux_function", operation.name)) operation.set(*link);
    return ok;
}

bool CreateStringMultiLink(Factory& factory, const Attributes& attributes) {
    const auto [link, ok] = AddMultiLink<CMultipleCaptureStringLink>(factory, attributes);
    link->SetSeparator(attributes.GetAttribute("separator"));
    return ok;
}

// Incomplete links are reported in both passes, but the element fails only in the second one.
bool PreParseLink(Factory& factory, const Attributes& attributes) {
    const char* from;
    const char* to;
    if (!factory.ReadLinkEnds(attributes, from, to)) return true;
    factory.MarkUsedList(from);
    factory.MarkUsedList(to);
    return true;
}
bool PreParseConnection(Factory& factory, const Attributes& attributes) {
    const char* id1;
    const char* id2;
    if (!factory.ReadConnectionEnds(attributes, id1, id2)) return true;
    factory.MarkUsedList(id1);
    factory.MarkUsedList(id2);
    return true;
}

// clang-format off
constexpr CModelElement ModelLinkTable[] = {
    {"PARAM_LINK", CreateParamLink, {}, PreParseLink},
    {"PARAM_TO_STRING_LINK", CreateParamToStringLink, {}, PreParseLink},
    {"PARAM_ANIMATED_LINK", CreateParamAnimatedLink, {}, PreParseLink},
    {"CURVE_LINK", CreateLink<CCaptureCurveLink>, {}, PreParseLink},
    {"STRING_LINK", CreateLink<CCaptureStringLink>, {}, PreParseLink},
    {"PROPERTY_LINK", CreateLink<CCaptureCustomPropertyLink>, {}, PreParseLink},
    {"PARAM_CONNECTION", CreateParamConnection, {}, PreParseConnection},
    {"PARAM_MULTI_LINK", CreateParamMultiLink, {}, PreParseLink},
    {"CURVE_MULTI_LINK", CreateCurveMultiLink, {}, PreParseLink},
    {"STRING_MULTI_LINK", CreateStringMultiLink, {}, PreParseLink},
};
// clang-format on

} // namespace

const std::span<const CModelElement> ModelLinkElements(ModelLinkTable);

} // namespace Ardel::AppEngine
