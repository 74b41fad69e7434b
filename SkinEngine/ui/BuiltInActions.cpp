#include "SkinEngine/ui/BuiltInActions.h"

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/AppModelConnect.h"
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/Words.h"
#include "foundation/core/LifeToken.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/dialogs/OpenDocument.h"

#include <array>

namespace Ardel::AppEngine {

using namespace DataModel;
using Attributes = Containers::IConstNamedAttributes;

namespace {

template <class I>
I* FindAppModelObject(IAppModelConnect& model, const Core::CCharString& id, Core::IMessageLog* log,
                      const char* kind) {
    Runtime::IDynamicObject* const object = model.GetModelObject(id.GetString());
    I* const found = object ? Runtime::Query<I>(*object) : nullptr;
    if (!found && log)
        log->Log(Core::MessageError,
                 (object ? JoinText({id.GetString(), ": Unknown ", kind, " identifier (wrong object type)."})
                         : JoinText({id.GetString(), ": Unknown identifier (object does not exist)."}))
                     .GetString(),
                 0);
    return found;
}

// While a dialog is open the skin may go, and the objects of the action before that: Disconnect then
// tells it so.
class CDialogAction : public CBaseCustomAction {
public:
    void Disconnect() override { connected_.emplace(); }

protected:
    Core::CLifeToken GetConnection() const { return connected_->GetToken(); }

private:
    std::optional<Core::CLife> connected_{std::in_place};
};

// The chosen path becomes the text of an object, which also says where to begin.
template <class Choose>
class TPathAction final : public CDialogAction {
public:
    explicit TPathAction(const Attributes& attributes)
        : id_(attributes.GetAttribute("file_path_string_id")), choose_(attributes) {}

    bool Connect(IAppModelConnect& model) override {
        if (id_.IsEmpty()) return true;
        path_ = FindAppModelObject<ICaptureString>(model, id_, log_, "writable string");
        return path_ != nullptr;
    }
    void Disconnect() override {
        CDialogAction::Disconnect();
        path_ = nullptr;
    }
    void Execute() override {
        const Core::CLifeToken connection = GetConnection();
        const std::string start = path_ ? path_->GetValue() : "";
        const auto chosen = choose_(path_ ? start.c_str() : nullptr);
        if (chosen && connection.IsAlive() && path_) path_->SetValue(chosen->c_str());
    }

private:
    const Core::CCharString id_;
    const Choose choose_;
    ICaptureString* path_ = nullptr;
};

class CChooseFile {
public:
    explicit CChooseFile(const Attributes& attributes) {
        if (const char* const types = attributes.GetAttribute("file_types")) types_ = types;
    }
    std::optional<std::string> operator()(const char* start) const {
        const std::string types = types_; // the action may be gone before the dialog returns
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetInitialFolder(start);
        dialog.AddFilter("Files", types.c_str());
        return dialog.Show(nullptr);
    }

private:
    std::string types_ = "*";
};

class CChooseFolder {
public:
    explicit CChooseFolder(const Attributes&) {}
    std::optional<std::string> operator()(const char* start) const {
        GUI::Dialogs::CFolderSelectDialog dialog;
        dialog.SetStartFolder(start);
        return dialog.Run(nullptr);
    }
};

class CShowMessageBoxAction final : public CDialogAction {
public:
    explicit CShowMessageBoxAction(const Attributes& attributes)
        : resultId_(attributes.GetAttribute("result_param_id")) {
        const auto read = [&](const char* name) {
            const char* const text = attributes.GetAttribute(name);
            return std::string(text ? text : "");
        };
        request_.caption = read("title");
        request_.text = read("message");
        request_.kind = ReadWord(attributes, "style",
                                 {{"info", GUI::InformationMessage},
                                  {"warning", GUI::WarningMessage},
                                  {"error", GUI::ErrorMessage}},
                                 GUI::PlainMessage);
        request_.timeoutSeconds = GetAttributeAsInt(attributes, "timeout", -1);
        for (const CButton& button : Buttons) {
            const char* const text = attributes.GetAttribute(button.name);
            if (!text) break;
            request_.buttons.emplace_back(text);
        }
        for (size_t i = 0; i < actionIds_.size(); ++i)
            actionIds_[i] = attributes.GetAttribute(Buttons[i].action);
        closeButton_ = ReadWord(attributes, "close_button",
                                {{"button0", 0}, {"button1", 1}, {"button2", 2}, {"button3", 3}}, -1);
    }

    bool Connect(IAppModelConnect& model) override {
        Disconnect();
        bool ok = true;
        for (size_t i = 0; i < request_.buttons.size(); ++i)
            if (!actionIds_[i].IsEmpty()) {
                actions_[i] = FindAppModelObject<Objects::IConstAction>(model, actionIds_[i], log_, "action");
                ok &= actions_[i] != nullptr;
            }
        if (!resultId_.IsEmpty())
            result_ = FindAppModelObject<ICaptureParam>(model, resultId_, log_, "writable parameter");
        return ok;
    }
    void Disconnect() override {
        CDialogAction::Disconnect();
        actions_ = {};
        result_ = nullptr;
    }
    void Execute() override {
        const Core::CLifeToken connection = GetConnection();
        const int closeButton = closeButton_;
        int pressed = GUI::ShowMessage(GUI::CMessageRequest(request_));
        if (pressed < 0) pressed = closeButton;
        if (!connection.IsAlive()) return;
        if (result_) {
            result_->BeginCapture();
            result_->SetValue(pressed);
            if (connection.IsAlive()) result_->EndCapture();
        }
        if (connection.IsAlive() && pressed >= 0 && actions_[pressed]) actions_[pressed]->Execute();
    }

private:
    struct CButton {
        const char* name;
        const char* action;
    };
    static constexpr CButton Buttons[] = {{"button0", "button0_action_id"},
                                          {"button1", "button1_action_id"},
                                          {"button2", "button2_action_id"},
                                          {"button3", "button3_action_id"}};

    GUI::CMessageRequest request_;
    std::array<Core::CCharString, std::size(Buttons)> actionIds_;
    std::array<Objects::IConstAction*, std::size(Buttons)> actions_{};
    const Core::CCharString resultId_;
    ICaptureParam* result_ = nullptr;
    int closeButton_;
};

class COpenURLAction final : public CBaseCustomAction {
public:
    explicit COpenURLAction(const Attributes& attributes) : url_(attributes.GetAttribute("url")) {}
    bool Connect(IAppModelConnect&) override { return true; }
    void Disconnect() override {}
    void Execute() override {
        if (!url_.IsEmpty()) GUI::OpenDocument(nullptr, url_.GetString());
    }

private:
    const Core::CCharString url_;
};

template <class Action>
class TActionFactory final : public CBaseCustomActionFactory {
public:
    std::unique_ptr<ICustomAction> CreateAction(const Attributes& attributes) const override {
        return std::make_unique<Action>(attributes);
    }
};

} // namespace

void RegisterBuiltInActions(CSkinModelFactory& factory) {
    factory.RegisterCustomActionFactory("DisplayFileOpenDialog", new TActionFactory<TPathAction<CChooseFile>>,
                                        true);
    factory.RegisterCustomActionFactory("DisplayFolderSelectDialog",
                                        new TActionFactory<TPathAction<CChooseFolder>>, true);
    factory.RegisterCustomActionFactory("DisplayMessageBox", new TActionFactory<CShowMessageBoxAction>, true);
    factory.RegisterCustomActionFactory("OpenUrl", new TActionFactory<COpenURLAction>, true);
}

} // namespace Ardel::AppEngine
