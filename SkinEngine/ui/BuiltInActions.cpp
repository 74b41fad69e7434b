#include "SkinEngine/ui/BuiltInActions.h"

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/AppModelConnect.h"
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/Words.h"
#include "foundation/core/LifeToken.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/dialogs/OpenDocument.h"
#include "widgets/controls/ConnectedObject.h"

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
    if (found || !log) return found;
    const Core::CCharString problem =
        object ? JoinText({id.GetString(), ": Unknown ", kind, " identifier (wrong object type)."})
               : JoinText({id.GetString(), ObjectIsMissing});
    log->Log(Core::MessageError, problem.GetString(), 0);
    return nullptr;
}

struct CSkinGesture {
    Core::ICapture& capture;
    Core::CLifeToken skinLife; // `capture` belongs to the skin and is destroyed with it
};

// The dialog is still open when Execute returns. If the skin is closed in the meantime, Disconnect is called
// before the objects that the action uses are destroyed, and the user's answer is ignored.
class CDialogAction : public CBaseCustomAction {
public:
    explicit CDialogAction(const CSkinGesture& gesture) : gesture_(gesture) {}
    void Disconnect() override { connected_.emplace(); } // life tokens in earlier answer handlers expire

protected:
    // Returns a function for the dialog that passes the user's answer to `apply`, unless the action has been
    // disconnected. `apply` may destroy the action.
    template <class F>
    auto CreateAnswerHandler(F apply) {
        return [gesture = gesture_, connection = connected_->GetToken(), apply](const auto& answer) {
            if (!connection.IsAlive()) return;
            gesture.capture.BeginCapture();
            if (connection.IsAlive()) apply(answer);
            if (gesture.skinLife.IsAlive()) gesture.capture.EndCapture();
        };
    }
    Core::CLifeToken GetConnection() const { return connected_->GetToken(); }

private:
    const CSkinGesture gesture_;
    std::optional<Core::CLife> connected_{std::in_place};
};

// Lets the user choose a path, and stores it in a string object. The dialog starts at the object's old path.
template <class Choose>
class TPathAction final : public CDialogAction {
public:
    TPathAction(const Attributes& attributes, const CSkinGesture& gesture)
        : CDialogAction(gesture), id_(attributes.GetAttribute("file_path_string_id")), choose_(attributes) {}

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
        choose_(path_ ? path_->GetValue() : nullptr,
                CreateAnswerHandler([this](const std::optional<std::string>& chosen) {
                    if (chosen && path_) path_->SetValue(chosen->c_str());
                }));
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
    void operator()(const char* start, GUI::Dialogs::CPathFunction then) const {
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetInitialFolder(start);
        dialog.AddFilter("Files", types_.c_str());
        dialog.Show(nullptr, std::move(then));
    }

private:
    std::string types_ = "*";
};

class CChooseFolder {
public:
    explicit CChooseFolder(const Attributes&) {}
    void operator()(const char* start, GUI::Dialogs::CPathFunction then) const {
        GUI::Dialogs::CFolderSelectDialog dialog;
        dialog.SetStartFolder(start);
        dialog.Run(nullptr, std::move(then));
    }
};

class CShowMessageBoxAction final : public CDialogAction {
public:
    CShowMessageBoxAction(const Attributes& attributes, const CSkinGesture& gesture)
        : CDialogAction(gesture), resultId_(attributes.GetAttribute("result_param_id")) {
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
        constexpr int noTimeout = -1;
        request_.timeoutSeconds = GetAttributeAsInt(attributes, "timeout", noTimeout);
        for (const CButton& button : Buttons) {
            const char* const text = attributes.GetAttribute(button.textAttribute);
            if (!text) break; // buttons after a missing one are ignored
            request_.buttons.emplace_back(text);
        }
        for (size_t i = 0; i < actionIds_.size(); ++i)
            actionIds_[i] = attributes.GetAttribute(Buttons[i].actionIdAttribute);
        // If the box is closed without a button, this one counts as pressed.
        closeButton_ = ReadWord(attributes, "close_button",
                                {{"button0", 0}, {"button1", 1}, {"button2", 2}, {"button3", 3}}, NoButton);
    }

    bool Connect(IAppModelConnect& model) override {
        Disconnect();
        bool ok = true;
        for (size_t i = 0; i < request_.buttons.size(); ++i)
            if (!actionIds_[i].IsEmpty()) {
                actions_[i] = FindAppModelObject<Objects::IConstAction>(model, actionIds_[i], log_, "action");
                ok &= actions_[i] != nullptr;
            }
        if (!resultId_.IsEmpty()) // if it is missing, an error is logged, but the box works
            result_ = FindAppModelObject<ICaptureParam>(model, resultId_, log_, "writable parameter");
        return ok;
    }
    void Disconnect() override {
        CDialogAction::Disconnect();
        actions_ = {};
        result_ = nullptr;
        resultEdit_.EndCapture();
    }
    void Execute() override {
        GUI::ShowMessage(request_, CreateAnswerHandler([this](int pressed) {
                             const bool isButton = pressed >= 0;
                             OnPressed(isButton ? pressed : closeButton_);
                         }));
    }

private:
    // Stores the button's index, or NoButton, and runs its action. BeginCapture, SetValue and EndCapture
    // notify listeners, which may disconnect or destroy this object: `connection` then expires.
    void OnPressed(int button) {
        const Core::CLifeToken connection = GetConnection();
        if (result_) {
            resultEdit_.Connect(*result_);
            resultEdit_.BeginCapture();
            if (connection.IsAlive()) result_->SetValue(button);
            if (connection.IsAlive()) resultEdit_.EndCapture();
        }
        if (button == NoButton || !connection.IsAlive()) return;
        if (actions_[button]) actions_[button]->Execute();
    }

    struct CButton {
        const char* textAttribute;
        const char* actionIdAttribute;
    };
    static constexpr CButton Buttons[] = {{"button0", "button0_action_id"},
                                          {"button1", "button1_action_id"},
                                          {"button2", "button2_action_id"},
                                          {"button3", "button3_action_id"}};
    static constexpr int NoButton = -1;

    GUI::CMessageRequest request_;
    std::array<Core::CCharString, std::size(Buttons)> actionIds_;
    std::array<Objects::IConstAction*, std::size(Buttons)> actions_{};
    const Core::CCharString resultId_;
    ICaptureParam* result_ = nullptr;
    Controls::CControlGesture resultEdit_;
    int closeButton_; // counts as pressed if the box is closed in another way, for example by a timeout
};

class COpenURLAction final : public CBaseCustomAction {
public:
    COpenURLAction(const Attributes& attributes, const CSkinGesture&)
        : url_(attributes.GetAttribute("url")) {}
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
    explicit TActionFactory(Core::ICapture& gesture) : gesture_(gesture) {}
    std::unique_ptr<ICustomAction> CreateAction(const Attributes& attributes) const override {
        return std::make_unique<Action>(attributes, CSkinGesture{gesture_, life_.GetToken()});
    }

private:
    Core::ICapture& gesture_;
    Core::CLife life_; // ends with the skin, because each skin has its own factories
};

} // namespace

void RegisterBuiltInActions(CSkinModelFactory& factory, Core::ICapture& gesture) {
    const auto add = [&]<class Action>(const char* type, std::type_identity<Action>) {
        factory.RegisterCustomActionFactory(type, new TActionFactory<Action>(gesture), true);
    };
    add("DisplayFileOpenDialog", std::type_identity<TPathAction<CChooseFile>>());
    add("DisplayFolderSelectDialog", std::type_identity<TPathAction<CChooseFolder>>());
    add("DisplayMessageBox", std::type_identity<CShowMessageBoxAction>());
    add("OpenUrl", std::type_identity<COpenURLAction>());
}

} // namespace Ardel::AppEngine
