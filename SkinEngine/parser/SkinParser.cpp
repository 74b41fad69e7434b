#include "SkinEngine/parser/SkinParser.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "SkinEngine/parser/Variables.h"
#include "foundation/system/Folders.h"
#include "platform/InputFile.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <iterator>

namespace Ardel::AppEngine {

CLoadLimits& CLoadLimits::ForThisThread() {
    thread_local CLoadLimits limits;
    return limits;
}

bool CSkinParser::CPublicState::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const bool folder = writer.WriteString("rootFilePath", parser_.GetRootFolder());
    return writer.WriteString("currentFile", parser_.GetCurrentFile()) && folder;
}

bool CSkinParser::CPublicState::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool folder = reader.ReadString("rootFilePath", parser_.rootFolder_);
    return (reader.ReadString("currentFile", parser_.currentFile_) && folder) || reader.IsIncremental();
}

CSkinParser::CSkinParser(Core::IMessageLog& log)
    : log_(log), defines_(std::make_unique<CDefineParser>(log)),
      templates_(std::make_unique<CTemplateParser>("TEMPLATE", "TEMPLATE_INNER_CONTENT", &log)) {
    RegisterReservedElements();
}

CSkinParser::~CSkinParser() = default;

void CSkinParser::Reset() {
    startHandlers_.clear();
    endHandlers_.clear();
    RegisterReservedElements();
}

bool CSkinParser::RegisterStartElementHandler(const char* name, StartHandler handler) {
    if (!name) return false;
    startHandlers_[name] = std::move(handler);
    return true;
}

bool CSkinParser::RegisterEndElementHandler(const char* name, EndHandler handler) {
    if (!name) return false;
    endHandlers_[name] = std::move(handler);
    return true;
}

// Keeps the variables that were set before the parse.
void CSkinParser::BeginParse() {
    CLoadLimits& load = CLoadLimits::ForThisThread();
    const bool isNewLoad = load.parses == 0; // otherwise, this parse belongs to a load in progress
    if (isNewLoad)
        load = {};
    else
        load.elements += CLoadLimits::ItemCost; // a nested parse usually creates a collection item
    ++load.parses;
    ClearParseState();
    SetBuiltInVariables();
}

void CSkinParser::EndParse() {
    ClearParseState();
    variables_.Clear();
    rootFolder_ = "";
    --CLoadLimits::ForThisThread().parses;
}

void CSkinParser::ClearParseState() {
    openElements_.clear(); // first, because their template instances refer to templates_
    localVariables_.clear();
    includedOnce_.clear();
    defines_->Clear();
    templates_->Clear();
    exhaustedTemplates_.clear();
    repeat_ = {};
    recorder_ = nullptr;
    keptAttributes_ = nullptr;
    succeeded_ = true;
    isRootRead_ = isLimitReported_ = false;
    block_ = EBlock::None;
    scopeDepth_ = replays_ = 0;
}

bool CSkinParser::ParseFile(const char* path) {
    const CParseScope scope(*this);
    Core::CCharString file(path);
    file.NormalizePath();
    rootFolder_ = file.DuplicateFolder();
    constexpr bool isTopLevel = true;
    return ReadFile(path, isTopLevel);
}

bool CSkinParser::ParseString(const char* text) {
    const CParseScope scope(*this);
    if (!text) return false;
    ReadDocument(text);
    return succeeded_;
}

bool CSkinParser::ReadFile(const char* path, bool isTopLevel) {
    const std::string name = path ? path : "";
    const auto fail = [&](const char* why) {
        Log(Core::MessageError, name + why);
        return false;
    };
    CLoadLimits& load = CLoadLimits::ForThisThread();
    if (load.areFilesRefused) return false; // a file was nested too deeply, and this was logged
    Core::CCharString normalizedPath(path);
    normalizedPath.NormalizePath();
    if (load.files >= CLoadLimits::MaxNestedFiles) {
        load.areFilesRefused = true;
        const bool includesItself =
            std::find(openFiles_.begin(), openFiles_.end(), normalizedPath) != openFiles_.end();
        return fail(includesItself ? ": file includes itself" : ": files include each other too deeply");
    }
    if (!CheckFileExists(path)) return fail(": file does not exist");
    const std::string pathOnDisk = System::FindPathIgnoringCase(path).GetString();
    std::ifstream stream = OpenInputFile(pathOnDisk);
    if (!stream.is_open()) return fail(": file cannot be read");
    std::error_code error;
    const size_t size = std::filesystem::file_size(pathOnDisk, error);
    if (error || size > CLoadLimits::MaxTotalFileSize - load.totalFileSize)
        return fail(": file is too large");
    const std::string document{std::istreambuf_iterator<char>(stream), {}};

    openFiles_.push_back(normalizedPath);
    ++load.files;
    load.totalFileSize += size;
    const Core::CCharString outerFile = std::exchange(currentFile_, normalizedPath);
    const size_t outerElements = openElements_.size();
    ReadDocument(document);
    // If a syntax error has ended an included file early, some of its elements may still be open.
    while (!isTopLevel && openElements_.size() > outerElements)
        EndElement(openElements_.back().name.GetString());
    currentFile_ = outerFile;
    --load.files;
    load.totalFileSize -= size;
    openFiles_.pop_back();
    return succeeded_;
}

void CSkinParser::ReadDocument(std::string_view document) {
    CXmlReader reader(*this, [this](EXmlProblem problem, int line, const char* text) {
        OnXmlProblem(problem, line, text);
    });
    CXmlReader* const outerReader = std::exchange(reader_, &reader);
    reader.Read(document);
    reader_ = outerReader;
    // If the items of a collection have exhausted the limits, their error messages may have been discarded.
    // CheckLimits logs the error here, unless this parser has already logged it.
    if (CLoadLimits::ForThisThread().IsExhausted()) CheckLimits();
}

void CSkinParser::OnXmlProblem(EXmlProblem problem, int line, const char* text) {
    Core::CCharString file = currentFile_;
    file.MakeRelativePath(GetRootFolder());
    const std::string message = std::to_string(line) + ": " + text + " (" + file.GetString() + ")";
    if (problem == EXmlProblem::Warning) return Log(Core::MessageWarning, message);
    succeeded_ = false;
    switch (problem) {
    case EXmlProblem::Error:
        return Log(Core::MessageError, "line " + message);
    case EXmlProblem::FatalError:
        return Log(Core::MessageError, "Fatal error line " + message);
    case EXmlProblem::OutOfMemory:
        return Log(Core::MessageError, "Out of memory");
    default:
        return Log(Core::MessageError, "Internal error");
    }
}

int CSkinParser::GetCurrentLine() const { return reader_ ? reader_->GetLine() : 0; }
int CSkinParser::GetCurrentColumn() const { return reader_ ? reader_->GetColumn() : 0; }

bool CSkinParser::StartRecording(std::unique_ptr<Containers::CNamedAttributes> keptAttributes) {
    if (recorder_) return false;
    constexpr Core::IMessageLog* noLog = nullptr;
    // Without names, the recorder treats no element as a nested definition or as a placeholder.
    recorder_ = std::make_unique<CTemplateParser>("", "", noLog);
    Containers::CNamedAttributes definition;
    definition.SetAttribute("id", "RecordedContent");
    recorder_->BeginDefinition(definition);
    keptAttributes_ = std::move(keptAttributes);
    return true;
}

std::unique_ptr<IParsedTemplate>
CSkinParser::StopRecording(std::unique_ptr<Containers::CNamedAttributes>* keptAttributes) {
    if (keptAttributes) *keptAttributes = std::move(keptAttributes_);
    keptAttributes_ = nullptr;
    const auto recorder = std::move(recorder_);
    if (!recorder) return nullptr;
    recorder->EndDefinition();
    return recorder->GetTemplates().TakeTemplate("RecordedContent");
}

bool CSkinParser::StartElement(const char* name, Containers::INamedAttributes& attributes) {
    currentElement_ = name;
    COpenElement element;
    element.name = name;
    const bool result = CheckLimits() && Dispatch(element, attributes);
    openElements_.push_back(std::move(element));
    succeeded_ = succeeded_ && result;
    return result;
}

// Counts an element or a repetition. Returns false if a limit has been reached.
bool CSkinParser::CheckLimits() {
    CLoadLimits& load = CLoadLimits::ForThisThread();
    // Collection items that contain themselves can multiply at each level. Once they are nested too deeply,
    // the load counts as exhausted, and gets no further elements.
    if (load.parses > CLoadLimits::MaxNestedParses) load.Exhaust();
    if (load.IsExhausted()) return FailAtLimit(": too many elements");
    ++load.elements;
    if (openElements_.size() >= CLoadLimits::MaxNesting)
        return FailAtLimit(": elements are nested too deeply");
    return true;
}

// Many elements may fail after a limit has been reached, but only the first one is reported.
bool CSkinParser::FailAtLimit(const char* message) {
    const bool wasReported = std::exchange(isLimitReported_, true);
    if (!wasReported) Log(Core::MessageError, std::string(GetCurrentElement()) + message);
    succeeded_ = false;
    return false;
}

void CSkinParser::CountAttributeText(const Attributes& attributes) {
    size_t length = 0;
    const auto values = attributes.CreateValuesIterator();
    for (values->First(); !values->IsDone(); values->Next())
        length += std::strlen(values->GetCurrent());
    CLoadLimits::ForThisThread().elements += static_cast<int>(length / CLoadLimits::TextPerElement);
}

// The first element must be the root element, and no later one may have its name.
bool CSkinParser::CheckRootElement(const char* name) {
    if (rootElement_.IsEmpty()) return true;
    const bool isFirstElement = !isRootRead_;
    isRootRead_ = true;
    const bool hasRootName = rootElement_ == name;
    const bool isAllowed = isFirstElement ? hasRootName : !hasRootName;
    if (isAllowed) return true;
    const std::string root = "'" + std::string(rootElement_.GetString()) + "'";
    Log(Core::MessageError, isFirstElement ? "Invalid file: root element must be " + root
                                           : "Invalid file: " + root + " is reserved for root element");
    return false;
}

bool CSkinParser::Dispatch(COpenElement& element, Containers::INamedAttributes& attributes) {
    if (block_ != EBlock::None) return OnElementInBlock(element, attributes);
    if (!CheckRootElement(element.name.GetString())) return false;
    // The base type of a defined name may itself have been defined.
    while (const char* const baseType = defines_->ApplyDefinition(element.name.GetString(), attributes)) {
        element.name = baseType;
        if (!CheckRootElement(baseType)) return false;
    }
    ReplaceVariablesInAttributes(variables_, attributes, '$');
    CountAttributeText(attributes);
    if (templates_->GetTemplates().FindTemplate(element.name.GetString()))
        return CallTemplate(element, attributes);
    // Definitions, variables and templates are applied first, because the recording is replayed without them.
    if (recorder_) return Record(element, attributes, *recorder_); // StartRecording was called
    return CallStartHandler(element, attributes);
}

bool CSkinParser::CallStartHandler(COpenElement& element, const Attributes& attributes) {
    element.isHandled = true;
    BeginScope(); // CallEndHandler ends it
    const auto handler = startHandlers_.find(element.name);
    if (handler != startHandlers_.end()) return handler->second(attributes);
    Log(Core::MessageInformation, "Skipping '" + std::string(element.name.GetString()) + "': unknown tag");
    return true;
}

bool CSkinParser::CallEndHandler(const COpenElement& element) {
    const auto handler = endHandlers_.find(element.name);
    const bool result = handler == endHandlers_.end() || handler->second();
    EndScope();
    return result;
}

bool CSkinParser::OnElementInBlock(COpenElement& element, Containers::INamedAttributes& attributes) {
    const char* const name = element.name.GetString();
    switch (block_) {
    case EBlock::Define:
        return Define(name, attributes);
    case EBlock::Undefine:
        defines_->Undefine(name);
        return true;
    case EBlock::Template:
        return Record(element, attributes, *templates_);
    case EBlock::Repeat:
        return Record(element, attributes, *recorder_); // set by OnRepeatStart
    case EBlock::None:
        break; // Dispatch handles elements outside these blocks
    }
    return true;
}

bool CSkinParser::Define(const char* name, Containers::INamedAttributes& attributes) {
    const bool isReserved = startHandlers_.count(name) > 0;
    if (isReserved) {
        Log(Core::MessageError, std::string(name) + ": you cannot redefine reserved elements. Please "
                                                    "choose another name for your definition");
        return false;
    }
    ReplaceVariablesInAttributes(variables_, attributes, '$');
    defines_->OnElement(name, attributes);
    return true;
}

bool CSkinParser::Record(COpenElement& element, const Attributes& attributes, CTemplateParser& recorder) {
    recorder.OnStartElement(element.name.GetString(), attributes);
    element.recorder = &recorder;
    return true;
}

// A template that has reached the limit is refused until all replays have returned (see CRunningReplay).
// Otherwise, a template that calls itself twice would reach the limit again and again.
bool CSkinParser::CallTemplate(COpenElement& element, const Attributes& attributes) {
    const char* const name = element.name.GetString();
    IParsedTemplate& content = *templates_->GetTemplates().FindTemplate(name); // Dispatch has found it, too
    if (exhaustedTemplates_.contains(&content)) return false;
    // The first limit is for nested calls of this template, the second one for all nested replays, including
    // those of repeats.
    const bool isNestedTooDeep = content.GetInstantiationDepth() >= CLoadLimits::MaxTemplateDepth ||
                                 replays_ >= CLoadLimits::MaxNesting;
    if (isNestedTooDeep) {
        exhaustedTemplates_.insert(&content);
        static_assert(CLoadLimits::MaxTemplateDepth == 256); // the number in the message
        Log(Core::MessageWarning, "Recursion detected: '" + std::string(name) +
                                      " has been recursively instantiated more than 256 times.");
        return false;
    }
    element.pausedTemplate = Replay(content, attributes);
    return true;
}

// Surrounds each call that starts or resumes a replay.
class CSkinParser::CRunningReplay {
public:
    explicit CRunningReplay(CSkinParser& parser) : parser_(parser) { ++parser_.replays_; }
    CRunningReplay(const CRunningReplay&) = delete;
    CRunningReplay& operator=(const CRunningReplay&) = delete;
    ~CRunningReplay() {
        if (--parser_.replays_ == 0) parser_.exhaustedTemplates_.clear();
    }

private:
    CSkinParser& parser_;
};

std::unique_ptr<IParsedTemplateInstance> CSkinParser::Replay(IParsedTemplate& content,
                                                             const Attributes& parameters) {
    const CRunningReplay running(*this);
    BeginScope();
    auto paused = content.Instantiate(parameters, *this);
    EndScope();
    return paused;
}

void CSkinParser::ReplayInIsolation(IParsedTemplate& content, const Attributes& parameters) {
    CSkinParser fresh(log_); // has only the initial declarations, which replace ours during the replay
    fresh.SetBuiltInVariables();
    const auto swapDeclarations = [&] {
        std::swap(variables_, fresh.variables_);
        std::swap(localVariables_, fresh.localVariables_);
        std::swap(includedOnce_, fresh.includedOnce_);
        std::swap(defines_, fresh.defines_);
        std::swap(templates_, fresh.templates_);
    };
    swapDeclarations();
    Replay(content, parameters);
    swapDeclarations();
}

void CSkinParser::EndScope() {
    --scopeDepth_;
    for (; !localVariables_.empty() && localVariables_.back().depth > scopeDepth_; localVariables_.pop_back())
        variables_.RemoveAttribute(localVariables_.back().name.GetString());
}

bool CSkinParser::EndElement(const char*) {
    if (openElements_.empty()) return true;
    const COpenElement element = std::move(openElements_.back());
    openElements_.pop_back();
    bool result = true;
    if (element.recorder) {
        element.recorder->OnEndElement(element.name.GetString());
    } else if (element.pausedTemplate) {
        const CRunningReplay running(*this);
        element.pausedTemplate->Resume(); // replays what follows the placeholder
    } else if (element.isHandled) {
        result = CallEndHandler(element);
    }
    succeeded_ = succeeded_ && result;
    return result;
}

} // namespace Ardel::AppEngine
