// Creates the widgets that a skin file describes. This class contains what the elements have in common: the
// state that they pass on to their content, and functions that connect widgets to the model. The elements
// themselves are in elements/, with one table for each group of related elements.
//
// At first, widgets are connected to the model's "not found" objects. At the end of the file, they are
// connected to the objects that their attributes name. Objects can therefore be declared after the widgets
// that use them.
#pragma once

#include "SkinEngine/model/SkinModelFactory.h"
#include "SkinEngine/ui/SkinUI.h"
#include "graphics/SharedFont.h"
#include "gui/widget/Widget.h"
#include "widgets/controls/ParamViewerConfig.h"

#include <span>

namespace Ardel::GUI::OpenGL {
class I3DObject;
}

namespace Ardel::AppEngine {

class CCustomWidgetParser;
class CPopupMenuWidget;
class CSkinUIElementsHandler;
class ICustomWidgetFactory;

struct CSkinElement {
    using Attributes = Containers::IConstNamedAttributes;
    enum EKind {
        Widget, // can set the text style for itself and its content
        Layout, // can set the text style for its content
        Plain   // can't set the text style
    };

    const char* name;
    EKind kind;
    std::function<bool(CSkinUIElementsHandler& handler, const Attributes& attributes)> start;
    std::vector<const char*> references = {}; // attributes that contain identifiers of objects
    std::function<bool(CSkinUIElementsHandler& handler)> end = nullptr;
    // Called in the first pass. Marks identifiers as used that `references` doesn't cover.
    std::function<bool(CSkinUIElementsHandler& handler, const Attributes& attributes)> preParse = nullptr;
};

// The widget that new widgets are added to. If both members are set, `native` is the window that shows
// `light`, and the new widgets are added to `light`.
struct CParentWidget {
    GUI::IWidget* native = nullptr;
    GUI::ILightWidget* light = nullptr;
};

// The native windows that are to be created when the whole skin file has been read, in the order of the file.
class CSkinWidgetOpenList {
public:
    void Add(const GUI::IChildCreate* window, std::function<void()> open);
    void Remove(const GUI::IChildCreate* window);
    void OpenAll();

private:
    std::list<std::pair<const GUI::IChildCreate*, std::function<void()>>> commands_;
};

// The deleter of TNewWidget. If an element fails halfway, the model may already refer to its widget. So the
// widget isn't deleted, but passed to the skin UI, which destroys it only after the model's objects.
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

    // What an element passes on to its content.
    struct CHandlerState {
        Layout::IGroupLayoutCell* group = nullptr;         // receives new cells
        Layout::ILayoutCell* insertAfter = nullptr;        // where collection items are inserted in the group
        Layout::CTableLayoutCell* table = nullptr;         // receives new rows
        Layout::ITableLayoutRow* row = nullptr;            // contains the element; null between rows
        Layout::ITableLayoutRow* insertAfterRow = nullptr; // where collection items add rows to the table
        CParentWidget parent;
        GUI::IWidget* lastNative = nullptr;          // the next native widget is stacked above this one
        GUI::OpenGL::I3DObject* container = nullptr; // receives new 3D objects
        CPopupMenuWidget* menu = nullptr;
        std::vector<int> menuPlace; // the place of the collection in the menu (see AddPlace)
        Graphics::CSharedFont font{Graphics::GetDefaultFont()};
        Graphics::CColor textColor;
        bool lightMode = true; // false: each widget gets a native window

        // Whether the element is directly in a table, outside its rows.
        bool IsBetweenRows() const { return table && group == table && !row; }
    };

    // The elements and action types that an application has added to the language of skins.
    struct CAdditions {
        std::shared_ptr<std::vector<std::unique_ptr<CCustomWidgetParser>>> widgets;
        std::shared_ptr<CSkinModelFactory::CCustomActions> actions;
    };

    CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI);
    // For one item of a collection. `itemContext` is the skin UI of the whole skin. If `openList` isn't null,
    // the item's native windows are only added to that list, and its owner creates them later.
    CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI, ISkinUI& itemContext,
                           const CAdditions& additions, std::shared_ptr<CSkinWidgetOpenList> openList);
    CSkinUIElementsHandler(const CSkinUIElementsHandler&) = delete;
    CSkinUIElementsHandler& operator=(const CSkinUIElementsHandler&) = delete;
    ~CSkinUIElementsHandler();

    void RegisterElements();
    void RegisterPreParseElements();
    bool BuildWidgets(); // at the end of the file: connects all objects, then creates the native windows
    bool RegisterCustomWidgetFactory(const char* element, ICustomWidgetFactory* factory, bool owned);
    CAdditions GetAdditions() const { return {customWidgets_, modelFactory_.GetCustomActions()}; }
    void ShareAdditions(const CAdditions& additions); // takes effect when the next file is loaded

    CSkinModelFactory& GetModelFactory() { return modelFactory_; }
    ISkinModel& GetModel() { return skinUI_.GetSkinModel(); }
    ISkinUI& GetSkinUI() { return skinUI_; }
    ISkinUI& GetItemContext() { return itemContext_ ? *itemContext_ : skinUI_; }
    CSkinParser& GetParser() { return parser_; }
    void Log(Core::EMessageType type, std::initializer_list<const char*> text);

    // Each element has its own copy of the state, which it changes for its content.
    CHandlerState& GetState() { return states_.empty() ? baseState_ : states_.back(); }
    void PushState();
    void PopState();
    CHandlerState CaptureState(); // includes the current insert positions, for a collection's later items
    void SetBaseState(const CHandlerState& state); // the state outside all elements
    const CHandlerState& GetBaseState() const { return baseState_; }
    // The group or the skin UI takes ownership of the cell. But a table without rows refuses the cell: this
    // function then returns null, and `cell` remains unchanged.
    Layout::ILayoutOptions* AddToGroup(Layout::IGroupLayoutCell& group,
                                       std::unique_ptr<Layout::ILayoutCell>& cell,
                                       const Layout::CLayoutOptions& options = {});
    void SetRootCell(Layout::ILayoutCell& cell) { rootCell_ = &cell; } // BuildWidgets starts its layout
    void ApplyTextStyle(const Attributes& attributes);

    // For the items of collections.
    std::weak_ptr<CSkinWidgetOpenList> GetOpenList() const { return openList_; } // expires after BuildWidgets
    // Marks a position in the current group with an invisible cell, so that items can be inserted there
    // later. Returns null if there is no group, or if the group is a table without rows.
    Layout::ILayoutCell* AddPlaceMarker();
    // Marks a position between the rows of the current table, so that rows can be inserted there later.
    Layout::ITableLayoutRow* AddRowMarker();
    // If the current table is outside the item that is being created, the row is removed with the item.
    void RemoveRowWithItem(Layout::ITableLayoutRow* row);

    template <class Widget, class... Arguments>
    TNewWidget<Widget> MakeWidget(Arguments&&... arguments) {
        return TNewWidget<Widget>(new Widget(std::forward<Arguments>(arguments)...),
                                  CUnfinishedWidgetKeeper(skinUI_));
    }
    // Both let BuildWidgets create the native window, as a child of the current parent widget.
    void QueueOpenWidget(GUI::ICreatableWidget& widget); // also places it above the previous native widget
    void QueueOpenWindow(GUI::IChildCreate& window);

    // These functions connect `target` to the object whose identifier is in an attribute, such as "param_id"
    // or, with the prefix "x_", "x_param_id". If the attribute is missing, they log an error: the load fails.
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
    // For other kinds of targets. `connect` is called with the object, and again whenever the object is
    // replaced or removed (null). It is also called with null before the skin is destroyed.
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
    void ConnectByAttribute(const Attributes& attributes, const char* prefix, const char* attribute,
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
    const bool opensWindows_;           // false: the owner of openList_ creates the native windows
    std::shared_ptr<CSkinWidgetOpenList> openList_;
    Layout::ILayoutCell* rootCell_ = nullptr;
    decltype(CAdditions::widgets) customWidgets_;
};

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
