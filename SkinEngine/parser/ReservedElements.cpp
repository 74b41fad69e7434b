// The elements that CSkinParser handles itself, in skins as well as in models.
#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/parser/LoadLimits.h"
#include "SkinEngine/parser/SkinParser.h"
#include "foundation/core/StringTokenizer.h"
#include "foundation/system/Folders.h"
#include "math/formula/Formula.h"

#include <charconv>

namespace Ardel::AppEngine {

namespace {

// Writes a number without an exponent, because formulas that use the variable couldn't read one.
std::string FormatWithoutExponent(double value) {
    std::string text = Core::FormatDouble("%.20g", value).GetString();
    if (text.find('e') == std::string::npos) return text;
    char digits[400]; // enough for every double
    return {digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr};
}

} // namespace

// Caches the values, so that a formula that a REPEAT evaluates many times counts only once (see CLoadLimits).
std::optional<double> CSkinParser::EvaluateFormula(const char* text) {
    constexpr size_t maxCachedFormulas = 4096;
    constexpr int maxCachedLength = 64;
    const Core::CCharString formula(text);
    if (const auto entry = formulaValues_.find(formula); entry != formulaValues_.end()) return entry->second;
    CLoadLimits::ForThisThread().elements += CLoadLimits::FormulaCost;
    const auto constant = Math::CreateConstantFromFormula(text);
    const auto value = constant ? std::optional(constant->GetValue()) : std::nullopt;
    if (formulaValues_.size() >= maxCachedFormulas) formulaValues_.clear();
    if (formula.GetLength() <= maxCachedLength) formulaValues_.emplace(formula, value);
    return value;
}

void CSkinParser::RegisterReservedElements() {
    RegisterStartElementHandler("INCLUDE", this, &CSkinParser::OnInclude);
    RegisterStartElementHandler("INCLUDE_ONCE", this, &CSkinParser::OnIncludeOnce);
    RegisterStartElementHandler("DEFINE", [this](const Attributes&) { return EnterBlock(EBlock::Define); });
    RegisterEndElementHandler("DEFINE", this, &CSkinParser::LeaveBlock);
    RegisterStartElementHandler("UNDEFINE",
                                [this](const Attributes&) { return EnterBlock(EBlock::Undefine); });
    RegisterEndElementHandler("UNDEFINE", this, &CSkinParser::LeaveBlock);
    RegisterStartElementHandler("TEMPLATE", this, &CSkinParser::OnTemplateStart);
    RegisterEndElementHandler("TEMPLATE", this, &CSkinParser::OnTemplateEnd);
    RegisterStartElementHandler("VARIABLE", this, &CSkinParser::OnVariable);
    RegisterStartElementHandler("LOCAL_VARIABLE", this, &CSkinParser::OnLocalVariable);
    RegisterStartElementHandler("REPEAT", this, &CSkinParser::OnRepeatStart);
    RegisterEndElementHandler("REPEAT", this, &CSkinParser::OnRepeatEnd);
    RegisterStartElementHandler("SCRIPT", this, &CSkinParser::OnScript);
}

void CSkinParser::SetBuiltInVariables() {
    // Existing skins test these two values, so they must not change, whatever the system.
    SetVariable("_SYSTEM_TYPE_", "Windows");
    SetVariable("_PROCESSOR_ARCHITECTURE_", "x86");
    Core::CCharString folder;
    System::GetProgramFilesFolder(folder);
    SetVariable("_PROGRAM_FILES_PATH_", folder.GetString());
    System::GetProgramFiles32Folder(folder);
    SetVariable("_PROGRAM_FILES_PATH_X86_", folder.GetString());
    System::GetProgramFiles64Folder(folder);
    SetVariable("_PROGRAM_FILES_PATH_X64_", folder.GetString());
}

// Even in an included file, paths are relative to the folder of the top-level file.
bool CSkinParser::OnInclude(const Attributes& attributes) {
    const auto path = GetAttributeAsPath(attributes, "file", GetRootFolder());
    return ParseNestedFile(path ? path->GetString() : "");
}

bool CSkinParser::OnIncludeOnce(const Attributes& attributes) {
    const auto path = GetAttributeAsPath(attributes, "file", GetRootFolder());
    const Core::CCharString file = path ? *path : "";
    const bool isNew = includedOnce_.insert(file).second;
    return !isNew || ParseNestedFile(file.GetString());
}

bool CSkinParser::EnterBlock(EBlock block) {
    block_ = block;
    return true;
}

bool CSkinParser::OnTemplateStart(const Attributes& attributes) {
    EnterBlock(EBlock::Template);
    return templates_->BeginDefinition(attributes);
}

bool CSkinParser::OnTemplateEnd() {
    templates_->EndDefinition();
    return LeaveBlock();
}

bool CSkinParser::OnVariable(const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (!id || !*id) {
        Log(Core::MessageError, "mandatory id for VARIABLE attribute empty or missing");
        return false;
    }
    if (variables_.GetAttribute(id) && !IsAttributeEqual(attributes, "override", "true"))
        Log(Core::MessageWarning,
            std::string(id) + " variable already in use. New definition will overwrite previous one.");
    const char* const formula = attributes.GetAttribute("formula");
    if (!formula) {
        SetVariable(id, attributes.GetAttribute("value"));
        return true;
    }
    const auto value = EvaluateFormula(formula);
    if (!value) {
        Log(Core::MessageError, std::string(id) + ":'" + formula + "' is an invalid formula.");
        return false;
    }
    const int32_t integer = Core::ToInt32(*value);
    const bool isInteger = *value == integer;
    SetVariable(id, (isInteger ? std::to_string(integer) : FormatWithoutExponent(*value)).c_str());
    return true;
}

// If the variable already exists, it gets the new value, but keeps its scope.
bool CSkinParser::OnLocalVariable(const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    const bool isNew = id && *id && !variables_.GetAttribute(id);
    const bool result = OnVariable(attributes);
    const int parentDepth = scopeDepth_ - 1; // scopeDepth_ already counts the LOCAL_VARIABLE element
    if (isNew) localVariables_.push_back({parentDepth, id});
    return result;
}

bool CSkinParser::EvaluateIntegerFormula(const Attributes& attributes, const char* name, int32_t& out) {
    const char* const attribute = attributes.GetAttribute(name);
    out = 0;
    if (!attribute || !*attribute) return true;
    const std::string text = attribute;
    int32_t number = 0;
    const bool isPlainNumber = Core::ParseInt(text.c_str(), number) == static_cast<int>(text.size());
    const std::optional<double> value = isPlainNumber ? number : EvaluateFormula(text.c_str());
    if (value)
        out = Core::ToInt32(*value);
    else
        Log(Core::MessageError,
            "Line " + std::to_string(GetCurrentLine()) + ":'" + text + "' is an invalid formula.");
    return value.has_value();
}

bool CSkinParser::OnRepeatStart(const Attributes& attributes) {
    const bool isCountValid = EvaluateIntegerFormula(attributes, "count", repeat_.count);
    const bool isStartValid = EvaluateIntegerFormula(attributes, "start", repeat_.start);
    repeat_.indexes = attributes.GetAttribute("index_list");
    if (attributes.GetAttribute("index_list") && attributes.GetAttribute("count"))
        Log(Core::MessageWarning, "REPEAT: index_list attribute overrides count attribute");
    const char* const indexName = attributes.GetAttribute("index_name");
    repeat_.indexName = indexName ? indexName : "index";
    EnterBlock(EBlock::Repeat);
    StartRecording();
    return isCountValid && isStartValid;
}

bool CSkinParser::OnRepeatEnd() {
    // The members are reset before the replay, because REPEAT elements in the body use them, too.
    LeaveBlock();
    const auto body = StopRecording();
    const CRepeat repeat = std::exchange(repeat_, {});
    if (!body) return true;

    // Returns false if a limit has been reached. The repeat then ends, and CheckLimits makes the parse fail.
    const auto replayBody = [&](const char* index) {
        if (!CheckLimits()) return false; // also counts the repetition
        Containers::CNamedAttributes parameters;
        parameters.SetAttribute(repeat.indexName.GetString(), index);
        Replay(*body, parameters);
        return true;
    };
    if (!repeat.indexes.IsEmpty()) {
        Core::CStringTokenizer indexes(repeat.indexes, ';');
        for (indexes.First(); !indexes.IsAtEnd(); indexes.Next())
            if (!replayBody(indexes.GetToken().GetString())) break;
        return true;
    }
    const int64_t end = int64_t{repeat.start} + repeat.count;
    for (int64_t i = repeat.start; i < end; ++i)
        if (!replayBody(std::to_string(i).c_str())) break;
    return true;
}

bool CSkinParser::OnScript(const Attributes& attributes) {
    if (!attributes.GetAttribute("src")) {
        Log(Core::MessageError, "SCRIPT: missing mandatory src attribute.");
        return false;
    }
    Log(Core::MessageWarning, "SCRIPT: current engine does not supports scripts.");
    return true;
}

} // namespace Ardel::AppEngine
