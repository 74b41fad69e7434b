// Reads the SKIN vocabulary: the state that elements pass on to what is in them, and what all of
// them need to place a widget and to bind it to the model. The elements themselves are listed in
// elements/, a table for each family.
//
// Everything that an element builds belongs to the skin UI at once. Widgets are bound to the
// model's "not found" objects until the whole file is read; then the objects that they name take
// their places, wherever in the file those are declared.
#pragma once

#include "SkinEngine/model/SkinModelFactory.h"
#include "SkinEngine/ui/SkinUI.h"
#include "graphics/SharedFont.h"
#include "gui/widget/Widget.h"
#include "widgets/controls/ParamViewerConfig.h"

#include <map>
#include <span>

namespace Ardel::GUI::OpenGL {
class I3DObject;
}

namespace Ardel::AppEngine {

class CCustomWidgetParser;
class CPopupMenuWidget;
class CSkinUICollectionItemFactory;
class CSkinUIElementsHandler;
class ICustomWidgetFactory;

struct CSkinElement {
    using Attributes = Containers::IConstNamedAttributes;
    enum EKind {
        Widget, // has a text style, and its children are in its widget
        Layout, // has a text style
        Plain
    };

    const char* name;
    EKind kind;
    std::function<bool(CSkinUIElementsHandler& handler, const Attributes& attributes)> start;
    std::vector<const char*> references = {}; // the attributes that name objects
    std::function<bool(CSkinUIElementsHandler& handler)> end = nullptr;
    // Marks further names in the first pass.
    std::function<bool(CSkinUIElementsHandler& handler, const Attributes& attributes)> preParse = nullptr;
};

// The native widget or the light one that new widgets go into.
struct CParentWidget {
    GUI::IWidget* native = nullptr;
    GUI::ILightWidget* light = nullptr; // comes first
};

// The native windows are made when everything is built, in the order of the file. The key is what
// will be made.
class CSkinWidgetOpenList {
public:
    void Add(const GUI::IChildCreate* key, std::function<void()> open);
    void Remove(const GUI::IChildCreate* key);
    void OpenAll();

private:
    std::list<std::pair<const GUI::IChildCreate*, std::function<void()>>> commands_;
};

// Takes in a widget whose element was given up halfway. The model and the links know it already: it must stay
// until those have gone.
class CUnfinishedWidgetKeeper {
public:
    explicit CUnfinishedWidgetKeeper(ISkinUI& skinUI) : skinUI_(&skinUI) {}
    void operator()(GUI::ILightWidget* widget) const {
        skinUI_->AddLightWidget(std::unique_ptr<GUI::ILightWidget>(widget));
    }
    void operator()(GUI::IChildCreate* window) const {
        skinUI_->AddWindow(std::unique_ptr<GUI::IChildCreate>(window));
    }

private:
    ISkinUI* skinUI_;
};
template <class Widget>
using TNewWidget = std::unique_ptr<Widget, CUnfinishedWidgetKeeper>;

class CSkinUIElementsHandler {
public:
    using Attributes = Containers::IConstNamedAttributes;

    // What an element passes on to what is in it.
    struct CHandlerState {
        Layout::IGroupLayoutCell* group = nullptr; // receives new cells
        Layout::ILayoutCell* insertAfter = nullptr;
        Layout::CTableLayoutCell* table = nullptr; // receives new rows
        Layout::ITableLayoutRow* row = nullptr;
        CParentWidget parent;
        GUI::IWidget* lastNative = nullptr; // the native widget closed last: the next one goes above it
        GUI::OpenGL::I3DObject* container = nullptr;
        CPopupMenuWidget* menu = nullptr;
        Graphics::CSharedFont font{Graphics::GetDefaultFont()};
        Graphics::CColor textColor;
        bool lightMode = true;
    };

    // What an application has added to the vocabulary.
    struct CAdditions {
        std::shared_ptr<std::vector<std::unique_ptr<CCustomWidgetParser>>> widgets;
        std::shared_ptr<CSkinModelFactory::CCustomActions> actions;
    };

    CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI);
    // For one item of a collection. The context is the skin UI around the items. With a list the
    // windows are made by whoever has it.
    CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI, ISkinUI& itemContext,
                           const CAdditions& additions, std::shared_ptr<CSkinWidgetOpenList> openList);
    CSkinUIElementsHandler(const CSkinUIElementsHandler&) = delete;
    CSkinUIElementsHandler& operator=(const CSkinUIElementsHandler&) = delete;
    ~CSkinUIElementsHandler();

    void RegisterElements();
    void RegisterPreParseElements();
    bool BuildWidgets(); // links the model, then makes the native windows
    void Reset();        // forgets everything about the last load
    bool RegisterCustomWidgetFactory(const char* element, ICustomWidgetFactory* factory, bool owned);
    CAdditions GetAdditions() const { return {customWidgets_, modelFactory_.GetCustomActions()}; }
    void ShareAdditions(const CAdditions& additions); // from the next load on

    CSkinModelFactory& GetModelFactory() { return modelFactory_; }
    ISkinModel& GetModel() { return skinUI_.GetSkinModel(); }
    ISkinUI& GetSkinUI() { return skinUI_; }
    ISkinUI& GetItemContext() { return itemContext_ ? *itemContext_ : skinUI_; }
    CSkinParser& GetParser() { return parser_; }
    void Log(Core::EMessageType type, std::initializer_list<const char*> text);

    // The state within the element that is being read; an element changes it for its content.
    CHandlerState& GetState() { return states_.empty() ? baseState_ : states_.back(); }
    void PushState(); // for an element that is not in the tables
    void PopState();
    CHandlerState CaptureState(); // to go on from here later
    void SetBaseState(const CHandlerState& state);
    const CHandlerState& GetBaseState() const { return baseState_; }
    void SetRootCell(Layout::ILayoutCell& cell) { rootCell_ = &cell; } // laid out once all is built
    void ApplyTextStyle(const Attributes& attributes);

    // For the items of collections.
    std::weak_ptr<CSkinWidgetOpenList> GetOpenList() const { return openList_; } // until the windows are made
    // Keeps a place in the current group, whatever comes and goes around it. Null without a group.
    Layout::ILayoutCell* AddPlaceMarker();
    // What makes the latest collection of rows in that table.
    CSkinUICollectionItemFactory*& GetLastRows(const Layout::CTableLayoutCell& table) {
        return lastRows_[&table];
    }

    template <class Widget, class... Arguments>
    TNewWidget<Widget> MakeWidget(Arguments&&... arguments) {
        return TNewWidget<Widget>(new Widget(std::forward<Arguments>(arguments)...),
                                  CUnfinishedWidgetKeeper(skinUI_));
    }
    // Has the native window made in the current parent when the skin is built.
    void QueueOpenWidget(GUI::ICreatableWidget& widget); // above the widget before it
    void QueueOpenWindow(GUI::IChildCreate& window);

    // Bindings: the target gets the object that the attribute names. A prefix ("x_") goes before the
    // attribute's name. An attribute that is missing is reported, and fails the skin.
    using CParamTarget = Core::TIConnect<DataModel::ICaptureParam&>;
    using CConstParamTarget = Core::TIConnect<DataModel::IConstCaptureParam&>;
    using CCurveTarget = Core::TIConnect<DataModel::IConstCaptureCurve&>;
    using CSurfaceTarget = Core::TIConnect<DataModel::IConstCaptureSurface&>;
    using CStringTarget = Core::TIConnect<DataModel::ICaptureString&>;
    using CConstStringTarget = Core::TIConnect<DataModel::IConstCaptureString&>;
    using CActionTarget = Core::TIConnect<DataModel::Objects::IConstAction&>;
    void ConnectParam(CParamTarget& target, const Attributes& attributes, const char* prefix = "");
    void ConnectConstParam(CConstParamTarget& target, const Attributes& attributes);
    void ConnectCurve(CCurveTarget& target, const Attributes& attributes, const char* prefix = "");
    void ConnectSurface(CSurfaceTarget& target, const Attributes& attributes);
    void ConnectString(CStringTarget& target, const Attributes& attributes, const char* prefix = "");
    void ConnectConstString(CConstStringTarget& target, const Attributes& attributes,
                            const char* prefix = "");
    void ConnectParamInfo(DataModel::Controls::CParamViewerConfig& target, const Attributes& attributes,
                          const char* prefix = "");
    void ConnectAction(CActionTarget& target, const Attributes& attributes);
    // Any other target: it is called with the object, and with null when that leaves or the skin goes.
    template <class I>
    void Connect(const char* id, std::function<void(I* object)> connect) {
        modelFactory_.Connect<I>(id, connect);
        skinUI_.AddConnection([connect] { connect(nullptr); });
    }

private:
    bool StartElement(const CSkinElement& element, const Attributes& attributes);
    bool EndElement(const CSkinElement& element);
    bool OnInnerModelStart(const Attributes& attributes);
    bool OnInnerModelEnd() { return true; }
    template <class I>
    void ConnectNamed(const Attributes& attributes, const char* prefix, const char* attribute,
                      std::function<void(I* object)> connect);
    template <class I>
    void ConnectTarget(Core::TIConnect<I&>& target, const Attributes& attributes, const char* prefix,
                       const char* attribute, I& notFound);

    Core::IMessageLog& log_;
    CSkinParser& parser_;
    ISkinUI& skinUI_;
    ISkinUI* const itemContext_;
    CSkinModelFactory modelFactory_;
    CHandlerState baseState_;
    std::vector<CHandlerState> states_; // of the open elements
    const bool opensWindows_;           // else whoever has made the list does
    std::shared_ptr<CSkinWidgetOpenList> openList_;
    Layout::ILayoutCell* rootCell_ = nullptr;
    std::map<const Layout::CTableLayoutCell*, CSkinUICollectionItemFactory*> lastRows_;
    decltype(CAdditions::widgets) customWidgets_;
};

// The vocabulary, by family.
extern const std::span<const CSkinElement> LayoutElements;
extern const std::span<const CSkinElement> TextAndImageElements;
extern const std::span<const CSkinElement> MenuElements;
extern const std::span<const CSkinElement> ButtonElements;
extern const std::span<const CSkinElement> KnobAndMeterElements;
extern const std::span<const CSkinElement> PadElements;
extern const std::span<const CSkinElement> ParamTextElements;
extern const std::span<const CSkinElement> GraphElements;
extern const std::span<const CSkinElement> Elements3D;
extern const std::span<const CSkinElement> CollectionElements;

} // namespace Ardel::AppEngine
