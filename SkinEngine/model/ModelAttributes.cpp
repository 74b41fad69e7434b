// The attributes that many elements of a model share.
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"
#include "datamodel/ParamTextEnumValueBuilderString.h"
#include "datamodel/ParamType.h"

#include <cctype>
#include <cstring>

namespace Ardel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;

namespace {

// Whether the text can be used between "%" and "f" in a printf format: flags, a width and a precision. Both
// numbers are limited to three digits, because printf would make the result as long as they demand.
bool IsValueFormat(const char* text) {
    const auto skipShortNumber = [&text] {
        const char* const start = text;
        while (std::isdigit(static_cast<unsigned char>(*text)))
            ++text;
        return text - start <= 3;
    };
    text += std::strspn(text, "#+- ");
    if (!skipShortNumber()) return false;
    if (*text == '.') {
        ++text;
        if (!skipShortNumber()) return false;
    }
    return *text == '\0';
}

} // namespace

void CSkinModelFactory::ReadObjectInfo(IObjectInfo& info, const Attributes& attributes, const char* prefix) {
    info.SetName(attributes.GetAttribute(JoinText({prefix, "name"}).GetString()));
    info.SetDescription(attributes.GetAttribute(JoinText({prefix, "comment"}).GetString()));
}

void CSkinModelFactory::ReadPersistenceFlags(const char* id, const Attributes& attributes) {
    if (IsAttributeEqual(attributes, "persistent", "true")) AddPersistentId(id);
    if (IsAttributeEqual(attributes, "exposed", "true")) AddExposedId(id);
}

bool CSkinModelFactory::ReadParamInfo(IParamInfo& info, const Attributes& attributes, const char* prefix) {
    const auto addPrefix = [prefix](const char* attribute) { return JoinText({prefix, attribute}); };
    const auto readNumber = [&](const char* attribute, double value) {
        return GetAttributeAsDouble(attributes, addPrefix(attribute).GetString(), value);
    };
    const Core::CCharString typeName = addPrefix("type");
    info.SetType(ParseParamType(attributes, typeName.GetString()));
    if (info.GetType() == ParamBoolean) { // the defaults for the attributes below
        info.SetMin(0);
        info.SetMax(1);
    }
    info.SetMax(readNumber("max", info.GetMax()));
    info.SetMin(readNumber("min", info.GetMin()));
    info.SetDefaultValue(readNumber("default", info.GetDefaultValue()));
    info.SetUnit(attributes.GetAttribute(addPrefix("unit").GetString()));
    ReadObjectInfo(info, attributes, prefix);

    const char* const labels = attributes.GetAttribute(addPrefix("enum_values").GetString());
    // The attribute is compared again, because GetType returns ParamInteger for "integer", too.
    if (labels && IsAttributeEqual(attributes, typeName.GetString(), "enumeration"))
        return SetEnumLabels(info, labels, attributes, prefix);
    constexpr bool hasValueSuffix = false, ownedByInfo = true;
    auto text = std::make_unique<CParamValueToText>("%.1f", hasValueSuffix, "{value}");
    ConfigureValueToText(*text, attributes);
    info.SetValueToText(text.release(), ownedByInfo);
    return true;
}

// Gives the parameter one value for each label. If it has an id, also creates the string "id.enum_values",
// with which skins can change the labels.
bool CSkinModelFactory::SetEnumLabels(IParamInfo& info, const char* labels, const Attributes& attributes,
                                      const char* prefix) {
    const int steps = Core::CCharString(labels).CountOccurrences(";"); // one less than there are labels
    const bool hasMax = attributes.GetAttribute(JoinText({prefix, "max"}).GetString()) != nullptr;
    if (hasMax && info.GetMax() - info.GetMin() != steps)
        log_.Log(Core::MessageWarning,
                 "the number of values in the enumeration list is different from specified min/max range", 0);
    info.SetMax(info.GetMin() + steps);
    // Needed even if there is no id: its SetValue also sets the labels in `info`, which keeps them when the
    // list is destroyed.
    auto list = std::make_unique<CParamTextEnumValueBuilderString>(info);
    list->GetInfo().SetName("Enum Values");
    list->GetInfo().SetDefaultValue(labels);
    list->SetValue(labels);
    const char* const id = attributes.GetAttribute("id");
    if (!id || !*id) return true; // skins can't refer to the list
    const auto listName = JoinText({id, ".", prefix, "enum_values"});
    return model_.AddString(listName.GetString(), list.release(), UseObject | UseInfo | UseDefault,
                            OwnedByModel);
}

void CSkinModelFactory::ConfigureValueToText(CParamValueToText& text, const Attributes& attributes) {
    if (const char* const format = attributes.GetAttribute("value_format")) {
        if (IsValueFormat(format))
            text.SetNumberFormat(JoinText({"%", format, "f"}).GetString());
        else
            log_.Log(Core::MessageWarning,
                     JoinText({parser_.GetCurrentFile(), ", '", format,
                               "' : Invalid value format. Using default."})
                         .GetString(),
                     0);
    }
    if (const char* const content = attributes.GetAttribute("content")) text.SetTextTemplate(content);
    text.SetValueSuffix(IsAttributeEqual(attributes, "value_suffix", "true"));
    text.SetDropTrailingZeros(IsAttributeEqual(attributes, "drop_trailing_zeros", "true"));
    constexpr int noRounding = -1;
    text.SetSignificantDigits(GetAttributeAsInt(attributes, "significant_digits", noRounding));
    text.SetSpaceAfterValue(IsAttributeEqual(attributes, "add_space_after_value", "true"));
}

bool CSkinModelFactory::ReadEnds(const Attributes& attributes, const char* what, const char* firstName,
                                 const char* secondName, const char*& first, const char*& second) {
    first = attributes.GetAttribute(firstName);
    second = attributes.GetAttribute(secondName);
    const bool hasFirst = first && *first, hasSecond = second && *second;
    if (hasFirst && hasSecond) return true;
    // If both are missing, the message names only the second.
    const char* const missing = hasSecond ? firstName : secondName;
    log_.Log(Core::MessageError,
             JoinText({parser_.GetCurrentFile(), ": invalid ", what, ", missing ", missing, " attribute."})
                 .GetString(),
             0);
    return false;
}

bool CSkinModelFactory::ReadLinkEnds(const Attributes& attributes, const char*& from, const char*& to) {
    return ReadEnds(attributes, "link", "from", "to", from, to);
}
bool CSkinModelFactory::ReadConnectionEnds(const Attributes& attributes, const char*& id1, const char*& id2) {
    return ReadEnds(attributes, "connection", "id1", "id2", id1, id2);
}

Core::CCharString CSkinModelFactory::FindUsedProperty(const Attributes& attributes, const char* prefix,
                                                      const char* property) {
    const char* const id = attributes.GetAttribute("id");
    if (!id || !*id) return {};
    const auto name = JoinText({id, ".", prefix, property});
    return GetUsedNames().GetParamUsage(name.GetString()) ? name : Core::CCharString();
}

bool CSkinModelFactory::SetUpEnabledProperty(Core::IEnable& object, const Attributes& attributes,
                                             const char* prefix) {
    object.SetEnabled(!IsAttributeEqual(attributes, JoinText({prefix, "enabled"}).GetString(), "false"));
    return ExposeProperty(
        *this, attributes, prefix, {.name = "enabled", .type = ParamBoolean, .values = "disabled;enabled"},
        object, &Core::IEnable::IsEnabled, &Core::IEnable::SetEnabled, {&object.GetEnableChangedEvent()});
}

bool CSkinModelFactory::SetUpReverseProperty(IReverse& object, const Attributes& attributes,
                                             const char* prefix) {
    object.SetReverse(IsAttributeEqual(attributes, JoinText({prefix, "reverse"}).GetString(), "true"));
    return ExposeProperty(*this, attributes, prefix,
                          {.name = "reverse", .type = ParamBoolean, .values = "normal;reverse"}, object,
                          &IReverse::IsReverse, &IReverse::SetReverse, {&object.GetReverseChangedEvent()});
}

bool CSkinModelFactory::SetUpRefreshTimeProperty(System::IRefreshTime& object, const Attributes& attributes,
                                                 const char* attribute) {
    object.SetRefreshTime(GetAttributeAsInt(attributes, attribute, object.GetRefreshTime()));
    return ExposeProperty(*this, attributes, NoPrefix,
                          {.name = attribute, .type = ParamInteger, .max = 1000000, .unit = "ms"}, object,
                          &System::IRefreshTime::GetRefreshTime, &System::IRefreshTime::SetRefreshTime);
}

} // namespace Ardel::AppEngine
