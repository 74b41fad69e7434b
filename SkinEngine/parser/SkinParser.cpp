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

CLoadLimits& CLoadLimits::OfThread() {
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
      templates_(std::make_unique<CTemplateParser>("TEMPLATE", "TEMPLATE_INNER_CONTENT", &log)),
      repeats_("REPEAT", "", &log) {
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

// Variables that were set before the parse are kept.
void CSkinParser::BeginParse() {
    CLoadLimits& load = CLoadLimits::OfThread();
    if (load.parses == 0) load = {};
    if (load.parses++ > 0) load.elements += CLoadLimits::ItemCost;
    ForgetParse();
    SetBuiltInVariables();
    if (IsXmlLibraryReady()) return;
    Log(Core::MessageError, "Unknown internal error");
    succeeded_ = false;
}

void CSkinParser::EndParse() {
    ForgetParse();
    variables_.Clear();
    rootFolder_ = "";
    --CLoadLimits::OfThread().parses;
}

void CSkinParser::ForgetParse() {
    openElements_.clear(); // their instances need the templates
    localVariables_.clear();
    includedOnce_.clear();
    defines_->Clear();
    templates_->Clear();
    exhaustedTemplates_.clear();
    repeats_.Clear();
    repeat_ = {};
    recorder_ = nullptr;
    recordingNote_ = nullptr;
    succeeded_ = true;
    rootSeen_ = limitReported_ = false;
    block_ = EBlock::None;
    depth_ = replays_ = 0;
}

bool CSkinParser::ParseFile(const char* path) {
    const CParseScope scope(*this);
    if (!succeeded_) return false;
    Core::CCharString file(path);
    file.NormalizePath();
    rootFolder_ = file.DuplicateFolder();
    return ReadFile(path, true);
}

bool CSkinParser::ParseString(const char* text) {
    const CParseScope scope(*this);
    if (!succeeded_ || !text) return false;
    ReadDocument(text);
    return succeeded_;
}

bool CSkinParser::ReadFile(const char* path, bool topLevel) {
    const std::string name = path ? path : "";
    const auto fail = [&](const char* why) {
        Log(Core::MessageError, name + why);
        return false;
    };
    CLoadLimits& load = CLoadLimits::OfThread();
    if (load.filesRefused) return false;
    Core::CCharString file(path);
    file.NormalizePath();
    if (load.files >= CLoadLimits::MaxFiles) {
        load.filesRefused = true;
        const bool itself = std::find(openFiles_.begin(), openFiles_.end(), file) != openFiles_.end();
        return fail(itself ? ": file includes itself" : ": files include each other too deeply");
    }
    if (!CheckFileExists(path)) return fail(": file does not exist");
    const std::string found = System::FindPath(path).GetString();
    std::ifstream stream = OpenInputFile(found);
    if (!stream.is_open()) return fail(": file cannot be read");
    std::error_code error;
    const size_t size = std::filesystem::file_size(found, error);
    if (error || size > CLoadLimits::MaxFileSize - load.fileSizes) return fail(": file is too large");
    const std::string document{std::istreambuf_iterator<char>(stream), {}};

    openFiles_.push_back(file);
    ++load.files;
    load.fileSizes += size;
    const Core::CCharString outerFile = std::exchange(currentFile_, file);
    const size_t outerElements = openElements_.size();
    ReadDocument(document);
    // A file that broke off leaves elements open that the including one knows nothing of.
    while (!topLevel && openElements_.size() > outerElements)
        EndElement(openElements_.back().name.GetString());
    currentFile_ = outerFile;
    --load.files;
    load.fileSizes -= size;
    openFiles_.pop_back();
    return succeeded_;
}

void CSkinParser::ReadDocument(std::string_view document) {
    CXmlReader reader(*this, [this](EXmlProblem problem, int line, const char* text) {
        OnXmlProblem(problem, line, text);
    });
    CXmlReader* const outer = std::exchange(reader_, &reader);
    reader.Read(document);
    reader_ = outer;
    // Items may have used up the load; their own messages are shown to nobody.
    if (CLoadLimits::OfThread().IsExhausted()) IsWithinLimits();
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

bool CSkinParser::StartRecording(std::unique_ptr<Containers::CNamedAttributes> note) {
    if (recorder_) return false;
    recorder_ = std::make_unique<CTemplateParser>("", "", nullptr);
    Containers::CNamedAttributes attributes;
    attributes.SetAttribute("id", "RecordedContent");
    recorder_->BeginDefinition(attributes);
    recordingNote_ = std::move(note);
    return true;
}

std::unique_ptr<IParsedTemplate>
CSkinParser::StopRecording(std::unique_ptr<Containers::CNamedAttributes>* note) {
    if (note) *note = std::move(recordingNote_);
    recordingNote_ = nullptr;
    const auto recorder = std::move(recorder_);
    if (!recorder) return nullptr;
    recorder->EndDefinition();
    return recorder->GetTemplates().TakeTemplate("RecordedContent");
}

bool CSkinParser::StartElement(const char* name, Containers::INamedAttributes& attributes) {
    currentElement_ = name;
    COpenElement element;
    element.name = name;
    const bool result = IsWithinLimits() && Dispatch(element, attributes);
    openElements_.push_back(std::move(element));
    succeeded_ = succeeded_ && result;
    return result;
}

// Counts the element, or the replay. What goes beyond the limits is refused and reported once.
bool CSkinParser::IsWithinLimits() {
    CLoadLimits& load = CLoadLimits::OfThread();
    // Items that contain themselves multiply at each level: the load has had enough then.
    if (load.parses > CLoadLimits::MaxParses) load.elements = CLoadLimits::MaxElements;
    const bool tooMany = load.IsExhausted();
    if (!tooMany) ++load.elements;
    if (!tooMany && openElements_.size() < CLoadLimits::MaxNesting) return true;
    if (!std::exchange(limitReported_, true))
        Log(Core::MessageError, std::string(GetCurrentElement()) +
                                    (tooMany ? ": too many elements" : ": elements are nested too deeply"));
    succeeded_ = false;
    return false;
}

void CSkinParser::CountText(const Attributes& attributes) {
    size_t length = 0;
    const auto values = attributes.CreateValuesIterator();
    for (values->First(); !values->IsDone(); values->Next())
        length += std::strlen(values->GetCurrent());
    CLoadLimits::OfThread().elements += static_cast<int>(length / CLoadLimits::TextPerElement);
}

bool CSkinParser::CheckRoot(const char* name) {
    if (rootElement_.IsEmpty() || (rootSeen_ && !(rootElement_ == name))) return true;
    const bool first = !std::exchange(rootSeen_, true);
    if (first && rootElement_ == name) return true;
    const std::string root = "'" + std::string(rootElement_.GetString()) + "'";
    Log(Core::MessageError, first ? "Invalid file: root element must be " + root
                                  : "Invalid file: " + root + " is reserved for root element");
    return false;
}

bool CSkinParser::Dispatch(COpenElement& element, Containers::INamedAttributes& attributes) {
    const char* const name = element.name.GetString();
    switch (block_) {
    case EBlock::None:
        break;
    case EBlock::Repeat:
        element.handling = EHandling::RepeatBody;
        repeats_.OnStartElement(name, attributes);
        return true;
    case EBlock::Define:
        element.handling = EHandling::DefinesName;
        ++depth_;
        if (startHandlers_.count(element.name) > 0) {
            Log(Core::MessageError, std::string(name) + ": you cannot redefine reserved elements. Please "
                                                        "choose another name for your definition");
            return false;
        }
        ReplaceVariablesInAttributes(variables_, attributes, '$');
        defines_->OnElement(name, attributes);
        return true;
    case EBlock::Template:
        element.handling = EHandling::TemplateBody;
        templates_->OnStartElement(name, attributes);
        return true;
    case EBlock::Undefine:
        element.handling = EHandling::DefinesName;
        ++depth_;
        defines_->Undefine(name);
        return true;
    }

    if (!CheckRoot(name)) return false;
    while (const char* const baseType = defines_->ApplyDefinition(element.name.GetString(), attributes)) {
        element.name = baseType;
        if (!CheckRoot(baseType)) return false;
    }
    ReplaceVariablesInAttributes(variables_, attributes, '$');
    CountText(attributes);
    if (templates_->GetTemplates().FindTemplate(element.name.GetString()))
        return CallTemplate(element, attributes);
    if (recorder_) {
        element.handling = EHandling::Recorded;
        recorder_->OnStartElement(element.name.GetString(), attributes);
        return true;
    }
    element.handling = EHandling::Handled;
    ++depth_;
    const auto handler = startHandlers_.find(element.name);
    if (handler != startHandlers_.end()) return handler->second(attributes);
    Log(Core::MessageInformation, "Skipping '" + std::string(element.name.GetString()) + "': unknown tag");
    return true;
}

// A template that calls itself more than once has as many calls at the bottom as two to the
// depth. So after the first refusal it stays refused until all replays have returned.
bool CSkinParser::CallTemplate(COpenElement& element, const Attributes& attributes) {
    element.handling = EHandling::TemplateCall;
    const char* const name = element.name.GetString();
    IParsedTemplate& content = *templates_->GetTemplates().FindTemplate(name);
    if (exhaustedTemplates_.contains(&content)) return false;
    if (content.GetInstantiationDepth() >= CLoadLimits::MaxTemplateDepth ||
        replays_ >= CLoadLimits::MaxNesting) {
        exhaustedTemplates_.insert(&content);
        Log(Core::MessageWarning, "Recursion detected: '" + std::string(name) +
                                      " has been recursively instantiated more than 256 times.");
        return false;
    }
    element.instance = Replay(content, attributes);
    return true;
}

std::unique_ptr<IParsedTemplateInstance> CSkinParser::Replay(IParsedTemplate& content,
                                                             const Attributes& parameters) {
    ++depth_;
    ++replays_;
    auto instance = content.Instantiate(parameters, *this);
    EndReplay();
    --depth_;
    PopLocalVariables();
    return instance;
}

void CSkinParser::ReplayAlone(IParsedTemplate& content, const Attributes& parameters) {
    CSkinParser other(log_);
    other.SetBuiltInVariables();
    const auto exchangeDeclarations = [&] {
        std::swap(variables_, other.variables_);
        std::swap(localVariables_, other.localVariables_);
        std::swap(includedOnce_, other.includedOnce_);
        std::swap(defines_, other.defines_);
        std::swap(templates_, other.templates_);
    };
    exchangeDeclarations();
    Replay(content, parameters);
    exchangeDeclarations();
}

void CSkinParser::EndReplay() {
    if (--replays_ == 0) exhaustedTemplates_.clear();
}

void CSkinParser::PopLocalVariables() {
    for (; !localVariables_.empty() && localVariables_.back().depth > depth_; localVariables_.pop_back())
        variables_.RemoveAttribute(localVariables_.back().name.GetString());
}

bool CSkinParser::EndElement(const char*) {
    if (openElements_.empty()) return true;
    const COpenElement element = std::move(openElements_.back());
    openElements_.pop_back();
    const char* const name = element.name.GetString();
    bool result = true;
    switch (element.handling) {
    case EHandling::Refused:
        return true;
    case EHandling::RepeatBody:
        repeats_.OnEndElement(name);
        return true;
    case EHandling::TemplateBody:
        templates_->OnEndElement(name);
        return true;
    case EHandling::Recorded:
        if (recorder_) recorder_->OnEndElement(name);
        return true;
    case EHandling::TemplateCall:
        if (element.instance) {
            ++replays_;
            element.instance->Resume();
            EndReplay();
        }
        return true;
    case EHandling::DefinesName:
        break;
    case EHandling::Handled:
        const auto handler = endHandlers_.find(element.name);
        if (handler != endHandlers_.end()) result = handler->second();
    }
    --depth_;
    PopLocalVariables();
    succeeded_ = succeeded_ && result;
    return result;
}

} // namespace Ardel::AppEngine
