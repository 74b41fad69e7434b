/*
 * Builds a window that shows the toolkit's native controls, light widgets, a 3D view, layouts and
 * dialogs side by side. OnCreate sets up the outer layout and passes groups of it to the Fill
 * methods, which add their content through Add, AddButton and AddLabel. Widgets are kept in
 * widgets_ and the actions of buttons in commands_, so both outlive the methods that create them.
 * Clicks and the answers of dialogs are reported through Say. Destroying the window ends the
 * message loop.
 */
#include "tests/demo/DemoWindow.h"

#include "datamodel/CaptureString.h"
#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "graphics/SharedFont.h"
#include "gui/Menu.h"
#include "gui/controls/DropDownList.h"
#include "gui/controls/TabWidget.h"
#include "gui/controls/TextEditBoxBase.h"
#include "gui/controls/Tooltip.h"
#include "gui/dialogs/DropDownDialog.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/layout/TableLayoutCell.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/opengl/OpenGLWidget.h"
#include "gui/widget/ScrollablePane.h"
#include "platform/window/Messages.h"
#include "platform/window/Window.h"

namespace Ardel::GUI::Demo {

using namespace Layout;
using Graphics::CColor;

namespace {

constexpr CColor Panel{0x2A, 0x30, 0x38}, Paper{0xFF, 0xFF, 0xFF};

// Acts as its own handler for clicks, so there is no separate object whose lifetime would have to
// match. A click has no further effect here.
class CCheckBox : public Widgets::CCheckBoxBase, private IButtonEventsHandler {
    IButtonEventsHandler& GetEventsHandler() override { return *this; }
    void OnClick() override {}
};

// The holder comes first among the bases because they are constructed in this order: the string
// must exist before the edit box receives it, and it is destroyed after the edit box.
class CEditBox : public Core::THolder<DataModel::Objects::CCaptureString>, public Widgets::CTextEditBoxBase {
public:
    explicit CEditBox(const char* text) : THolder(text), CTextEditBoxBase(held_) {}
};

// A light widget whose colour shows whether it is disabled, focused or under the mouse pointer.
class CTile : public LightWidgets::CTextLightWidget {
public:
    CTile(const char* text, const Core::C2DRectangle& place) : CTextLightWidget(false) {
        // The given place decides the size, not the text.
        GetDrawer().SetAutoSize(false);
        GetDrawer().SetTextColor(Paper);
        GetText().SetValue(text);
        SetPosition(place.GetCorner());
        SetSize(place.GetSize());
        GetWidgetState().GetValueChangedEvent().AddListener(onStateChanged_);
        // The event reports changes only, so the initial state has to be shown explicitly.
        ShowState();
    }

private:
    // Uses the state as an index into the colours. Their order must therefore match the values of
    // EWidgetState, and a new state needs a colour of its own, or the access would go beyond the
    // array.
    void ShowState() {
        static constexpr CColor colors[] = {
            {0x4A, 0x50, 0x58}, {0x3B, 0x6E, 0xA8}, {0xC2, 0x6A, 0x2D}, {0x4F, 0x8F, 0xD0}};
        const EWidgetState state = GetWidgetState().GetValue();
        GetDrawer().SetBackgroundColor(colors[state]);
        GetDrawer().SetTextColor(state == Disabled ? CColor{0x9A, 0xA0, 0xA8} : Paper);
    }

    Core::TCommand<CTile> onStateChanged_{this, &CTile::ShowState};
};

// Draws lines that fan out from the top left corner.
class CFan : public Graphics::C2DGraphicsBase {
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override {
        // The background is filled first because the drawing declares itself opaque. Otherwise old
        // content would show between the lines.
        surface.SetFillColor(Panel);
        surface.FillRectangle(GetPaintedArea(clip));
        const auto [width, height] = GetSize();
        constexpr int lines = 40;
        // Including the last index gives 41 lines, so that the part runs from exactly 0 to exactly
        // 1. The ends move from the bottom left to the top right corner, while red rises from 80
        // to 250 and blue falls from 250 to 80. In the middle, at i = 20, a size of 260 x 190
        // gives the end (130, 95) and the colour (165, 160, 165).
        for (int i = 0; i <= lines; ++i) {
            const float part = static_cast<float>(i) / lines;
            surface.SetColor(
                {static_cast<uint8_t>(80 + 170 * part), 160, static_cast<uint8_t>(250 - 170 * part)});
            surface.DrawSmoothLine(
                {}, {part * static_cast<float>(width), (1 - part) * static_cast<float>(height)});
        }
    }
    bool HitTest(const Core::C2DPoint&) override { return true; }
    bool IsTransparent() const override { return false; }
};

// A page whose tiles are arranged again whenever its size changes.
class CLayoutPage : public CLightWidgetAdapter {
public:
    explicit CLayoutPage(std::unique_ptr<CBaseGroupLayoutCell> layout)
        : CLightWidgetAdapter(
              new LightWidgets::CGraphicsLightWidget(new Graphics::CColorDrawer(Paper, true), true), true),
          layout_(std::move(layout)) {
        // Registered in the body, when the command and the layout already exist.
        GetSizeChangedEvent().AddListener(onResized_);
    }
    // Puts the tile into two structures: the tree of light widgets, which shows it, and the
    // layout, which places it. Its position of 0, 0 is provisional until LayOut runs. The caller
    // gets a reference and must not delete the tile.
    CTile& AddTile(const char* text, int width, int height) {
        auto* const tile = new CTile(text, {0, 0, width, height});
        GetRootLightWidget()->AddChild(tile);
        layout_->AddChild(new CLightWidgetLayoutCell(tile, 0, 0, 0, LayoutVertical), {}, true);
        return *tile;
    }
    // Arranges the tiles within the current size of the page. Automatic sizing is switched off so
    // that the page determines the size of the layout and not the other way round. It runs on each
    // reported change of size and once directly from FillLayouts.
    void LayOut() {
        layout_->SetAutoSize(false);
        layout_->SetExplicitSize(GetSize());
        layout_->LayoutAt({});
    }

private:
    std::unique_ptr<CBaseGroupLayoutCell> layout_;
    Core::TCommand<CLayoutPage> onResized_{this, &CLayoutPage::LayOut};
};

// Paints rectangles, given as left, top, width and height in pixels, into an image of 16 x 16. For
// example, {7, 2, 8, 5} covers the columns 7 to 14.
Graphics::COffscreen MakeTabImage(std::initializer_list<Core::C2DRectangle> tiles) {
    Graphics::COffscreen image(Graphics::CreateDIB({16, 16}, 32));
    const auto surface = image.CreateDrawSurface(nullptr);
    surface->SetFillColor({0x3B, 0x6E, 0xA8});
    for (const Core::C2DRectangle& tile : tiles)
        surface->FillRectangle(tile);
    return image;
}

Graphics::CSharedFont MakeFont(int weight) {
    Graphics::CSharedFont font(Graphics::GetDefaultFont());
    font.SetWeight(weight);
    return font;
}

} // namespace

// Sets only the properties of the frame. The content follows in OnCreate, when there is a window
// to put it into.
CDemoWindow::CDemoWindow() : CWidgetEventsTarget(CWindow::GetEventsTarget()) {
    SetTitle("Toolkit");
    SetPosition({60, 40});
    SetSize({920, 640});
}

// Destroys the window while the members and the overridden handlers still exist. The button
// manager then has to forget the buttons that AddButton registered, since widgets_ deletes them
// right after this body.
CDemoWindow::~CDemoWindow() {
    Destroy();
    GetDefaultButtonManager().SetDefault(nullptr);
    GetDefaultButtonManager().Clear();
}

// Nests a new group, aligned to the top left, and returns it to be filled. The parent receives the
// pointer, so the caller must not delete the group.
CDemoWindow::CGroup& CDemoWindow::AddGroup(CGroup& in, int type, int spacing, float relativeWidth) {
    auto* const group = new CGroup(0, 0, 0, 0, spacing, type);
    CLayoutOptions options;
    options.SetHorizontalAlignment(Core::Align::HLeft);
    options.SetVerticalAlignment(Core::Align::VTop);
    options.SetRelativeWidth(relativeWidth);
    in.AddChild(group, options, true);
    return *group;
}

// Creates the widget as a child of the content, gives it a cell in the group and takes ownership
// of it. The content must exist already, so this can't be called before the window is created.
// Cells follow each other in the order of the calls.
template <class Widget>
Widget& CDemoWindow::Add(CGroup& in, std::unique_ptr<Widget> widget, float relativeWidth, float flex) {
    widget->Create(GetContent());
    CLayoutOptions options;
    options.SetFlex(flex);
    options.SetHorizontalAlignment(Core::Align::HLeft);
    options.SetRelativeWidth(relativeWidth);
    in.AddChild(new CWidgetLayoutCell(widget.get(), 0, 0, 0, LayoutVertical), options, true);
    // Taken before the move, which leaves the pointer empty. The reference stays valid when
    // widgets_ grows, because only the pointers are moved and not the widgets.
    Widget& added = *widget;
    widgets_.push_back(std::move(widget));
    return added;
}

Widgets::CButton& CDemoWindow::AddButton(CGroup& in, const char* text, std::function<void()> action) {
    auto& button = Add(in, std::make_unique<Widgets::CButton>());
    button.SetText(text);
    // The button is given a reference to the command, so the command is stored here. Being
    // allocated separately, it keeps its address when further commands are added. It stays the
    // last element until the next call, which FillDialogs relies on.
    commands_.push_back(std::make_unique<Core::CFunctionCommand>(std::move(action)));
    button.GetClickEvent().AddListener(*commands_.back());
    GetDefaultButtonManager().Register(&button);
    return button;
}

LightWidgets::CTextLightWidget& CDemoWindow::AddLabel(CGroup& in, const char* text, bool heading) {
    auto* const label = new LightWidgets::CTextLightWidget(true);
    if (heading) label->GetDrawer().SetFont(MakeFont(700));
    label->GetText().SetValue(text);
    Add(in, std::make_unique<CLightWidgetAdapter>(label, true));
    // Returns the label inside the adapter, so that its text can still be changed later.
    return *label;
}

void CDemoWindow::FillControls(CGroup& column) {
    AddLabel(column, "Native controls", true);
    CGroup& buttons = AddGroup(column, LayoutHorizontal, 8);
    AddButton(buttons, "Press me", [this] { Say("Pressed"); });
    AddButton(buttons, "Disabled", [] {}).SetEnabled(false);

    CGroup& checks = AddGroup(column, LayoutHorizontal, 8);
    for (const char* const text : {"Play along", "Sync"}) {
        auto& box = Add(checks, std::make_unique<CCheckBox>());
        box.SetText(text);
        // The first letter tells the two boxes apart: "Sync" looks like a button and is 67 wide,
        // the other one is a usual check box of 83.
        box.SetPushLike(*text == 'S');
        box.SetSize({*text == 'S' ? 67 : 83, 23});
        box.SetChecked(true);
    }

    auto& list = Add(column, std::make_unique<Widgets::CDropDownList>(), 1);
    for (const char* const item : {"Sine", "Triangle", "Saw up", "Saw down", "Square", "Sample and hold"})
        list.AddItem(item);
    list.SetSelection(1);
    // Contains letters outside ASCII and outside the Latin script, to show that the edit box copes
    // with both.
    Add(column, std::make_unique<CEditBox>("Grüße 日本"), 1);
    auto& reading = Add(column, std::make_unique<CEditBox>("Only to read"), 1);
    reading.SetEditable(false);
    // Both setters have the same signature, so one loop over member pointers gives the box and its
    // text the same background.
    for (const auto set : {&CEditBox::SetBackgroundColor, &CEditBox::SetTextBackgroundColor})
        (reading.*set)({0xF2, 0xF3, 0xF5});
    Add(column, std::make_unique<CEditBox>("secret"), 1).SetPasswordChar('*');
}

void CDemoWindow::FillLightWidgets(CGroup& column) {
    AddLabel(column, "Light widgets", true);
    auto root = std::make_unique<LightWidgets::CGraphicsLightWidget>(new CFan, true);
    root->SetSize({260, 190});
    auto* const first = new CTile("Point at me", {20, 20, 100, 40});
    auto* const off = new CTile("Disabled", {140, 20, 100, 40});
    off->SetEnabled(false);
    // Covers the lower 15 pixels of the two tiles above it, from 45 to 60, so that the opacity can
    // be seen. It is added after them.
    auto* const glass = new CTile("Half transparent", {60, 45, 140, 60});
    glass->SetOpacity(0.5f);
    auto* const hand = new CTile("With an open hand", {20, 130, 220, 40});
    hand->SetCursor(CreateSystemCursor(OpenHandCursor).get());
    for (CTile* const tile : {first, off, glass, hand})
        root->AddChild(tile);
    // The adapter takes over the whole tree. The pointers to the tiles remain usable below,
    // because the tiles live on in it.
    Add(column, std::make_unique<CLightWidgetAdapter>(root.release(), true));

    for (const auto& [tile, text, balloon] :
         {std::tuple(first, "A tip over a light widget,\nin two lines", false),
          std::tuple(hand, "A balloon", true)}) {
        // Tooltips belong to a tile and have no place in the layout. They therefore bypass Add,
        // but they are kept in widgets_ like the others.
        auto tip = std::make_unique<Widgets::CTooltip>(balloon);
        tip->SetText(text);
        tip->CreateAt(*tile);
        widgets_.push_back(std::move(tip));
    }
}

void CDemoWindow::FillViews(CGroup& column) {
    AddLabel(column, "A 3D view: drag it, turn the wheel", true);
    auto view = std::make_unique<OpenGL::COpenGLWidget>();
    view->SetSize({260, 190});
    view->SetInitialRotation(OpenGL::XAxis, 30);
    view->SetInitialRotation(OpenGL::YAxis, 30);
    // In OpenGL the viewer looks along the negative z axis, so this moves the scene away from the
    // eye. The view is reset after the initial values are complete.
    view->SetInitialTranslation(OpenGL::ZAxis, -8);
    view->ResetView();
    Add(column, std::move(view), 1);
}

void CDemoWindow::FillDialogs(CGroup& row) {
    // The action needs the button that it belongs to, which exists only after the call. The button
    // starts with an empty action, and the stored command is then replaced in place, so the
    // listener stays attached. This must happen before the next button is added, as the last
    // command would be a different one then.
    auto& menu = AddButton(row, "Menu", {});
    *commands_.back() = Core::CFunctionCommand([this, &menu] { ShowMenu(menu); });
    AddButton(row, "Message…", [this] { Ask(); });
    AddButton(row, "Choose…", [this] { Choose(); });
    // The dialogs below copy this function into their actions, since they run on a click, long
    // after this method has returned. An empty path is reported as "No file".
    const auto say = [this](const std::optional<std::string>& path) { Say(path.value_or("No file")); };
    AddButton(row, "Open…", [this, say] { Dialogs::CFileOpenDialog().Show(GetContent(), say); });
    AddButton(row, "Save…", [this, say] { Dialogs::CFileSaveDialog().Show(GetContent(), say); });
    AddButton(row, "Folder…", [this, say] { Dialogs::CFolderSelectDialog().Run(GetContent(), say); });
}

void CDemoWindow::FillLayouts(CGroup& row) {
    auto tabs = std::make_unique<Widgets::CTabWidget>();
    tabs->SetSize({300, 150});
    // Fits into the tab widget of 300 x 150: placed at 4, 32, a page ends at 294, 142.
    const Core::C2DSize pageSize{290, 110};

    auto flow = std::make_unique<CGroup>(0, 0, 8, 8, 6, LayoutHorizontal);
    flow->SetReflow(true);
    auto wrapping = std::make_unique<CLayoutPage>(std::move(flow));
    // The width grows with the text, 36 for "C" and 72 for "C sharp", so the rows break at uneven
    // places.
    for (const char* const note :
         {"C", "C sharp", "D", "E flat", "E", "F", "F sharp", "G", "A flat", "A", "B flat", "B"})
        wrapping->AddTile(note, 30 + 6 * static_cast<int>(std::string_view(note).size()), 24);

    auto rows = std::make_unique<CTableLayoutCell>(0, 0, 8, 8, 6, 6);
    // Taken before the layout moves into the page. The page owns the same object, so rows can
    // still be added through the reference.
    CTableLayoutCell& table = *rows;
    auto lined = std::make_unique<CLayoutPage>(std::move(rows));
    for (const char* const name : {"Rate", "Depth", "Delay"}) {
        // A row has to be started before its two tiles, which fill it from the left.
        table.AddRow({});
        lined->AddTile(name, 60, 24);
        lined->AddTile("0.5", 90, 24);
    }

    Widgets::CTabWidget& shown = Add(row, std::move(tabs));
    for (const auto& [page, name, image] :
         {std::tuple(wrapping.release(), "Wrapping",
                     MakeTabImage({{1, 2, 5, 5}, {7, 2, 8, 5}, {1, 9, 9, 5}, {11, 9, 4, 5}})),
          std::tuple(
              lined.release(), "Table",
              MakeTabImage(
                  {{1, 2, 5, 3}, {7, 2, 8, 3}, {1, 6, 5, 3}, {7, 6, 8, 3}, {1, 10, 5, 3}, {7, 10, 8, 3}}))}) {
        page->SetPosition({4, 32});
        // The size comes before LayOut, which takes its bounds from it.
        page->SetSize(pageSize);
        page->LayOut();
        shown.AddTab(page, name, true, &image);
    }

    auto* const fan = new LightWidgets::CGraphicsLightWidget(new CFan, true);
    // Much larger than the pane of 260 x 150, so there is something to scroll in both directions.
    fan->SetSize({900, 500});
    auto pane = std::make_unique<Widgets::CScrollablePane>();
    pane->SetSize({260, 150});
    pane->SetLineStepX(20);
    pane->SetLineStepY(20);
    Widgets::CScrollablePane& scrolled = Add(row, std::move(pane), -1, 1);
    auto content = std::make_unique<CLightWidgetAdapter>(fan, true);
    // Created under the pane and not through Add, because it belongs into the pane and not into
    // the layout. The pane must exist as a window by then, which Add has seen to.
    content->Create(&scrolled);
    scrolled.SetContent(content.release(), true);
}

// Builds the content from top to bottom: three columns, the layouts, the dialogs and the status
// line. The base goes first, and if it fails, nothing is built. Positions are calculated once at
// the end, when the sizes of the widgets are known.
bool CDemoWindow::OnCreate(const IWindowCreateEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    layout_ = std::make_unique<CWidgetLayoutCell>(GetContent(), 16, 16, 16, LayoutVertical);
    CGroup& columns = AddGroup(*layout_, LayoutHorizontal, 20);
    FillControls(AddGroup(columns, LayoutVertical, 8));
    FillLightWidgets(AddGroup(columns, LayoutVertical, 8));
    FillViews(AddGroup(columns, LayoutVertical, 8));
    FillLayouts(AddGroup(*layout_, LayoutHorizontal, 20, 1));
    FillDialogs(AddGroup(*layout_, LayoutHorizontal, 8));
    status_ = &AddLabel(*layout_, "Everything that a window can hold", false);
    layout_->SetAutoSize(true);
    layout_->LayoutAt({});
    return true;
}

void CDemoWindow::OnDestroy(const IEvent& event) {
    // The base handles the event first. The message for quitting then ends the message loop with
    // the exit code 0.
    CWidgetEventsTarget::OnDestroy(event);
    PostQuitMessage(0);
}

void CDemoWindow::ShowMenu(IWidget& at) {
    CPopupMenu menu;
    // Adds an entry that reports its own text. The function keeps just the pointer to the text,
    // which is enough for string literals, as they exist until the program ends. A temporary
    // string would not do. The returned item allows the caller to check or disable the entry.
    const auto add = [this](IMenu& to, const char* text) {
        auto action = std::make_unique<DataModel::Objects::CAction>(
            new Core::CFunctionCommand([this, text] { Say(text); }), true);
        action->GetInfo().SetName(text);
        return to.AddCommandItem(action.release(), true);
    };
    add(menu, "Load preset");
    add(menu, "Save preset");
    menu.AddSeparator();
    auto bank = std::make_unique<CMenu>("Factory bank");
    // One name contains an ampersand, which Windows menus take for the mark of a shortcut key
    // unless it is doubled.
    for (const char* const preset : {"Warm strings", "Rock & Roll", "Wide pad"})
        add(*bank, preset);
    menu.AddSubMenu(bank.release(), true);
    menu.SetItemChecked(add(menu, "Follow the host"), true);
    menu.SetItemEnabled(add(menu, "Not now"), false);
    // Opens the menu directly below the widget, aligned with its left edge.
    menu.Show(at, at.GetScreenPosition() + Core::C2DVector{0, at.GetSize().height});
}

void CDemoWindow::Ask() {
    CMessageRequest request;
    request.owner = GetHandle();
    request.caption = "Demonstration";
    request.text = "The preset “Wide pad” has changed.\nShall it be saved?";
    request.buttons = {"Save", "Don't save", "Cancel"};
    request.kind = WarningMessage;
    // The number of the pressed button is merely shown. Nothing is saved.
    ShowMessage(request, [this](int pressed) { Say("Button " + std::to_string(pressed)); });
}

void CDemoWindow::Choose() {
    // Shared with the callback, which holds the dialog until it has answered, even if this method
    // returns earlier. If the dialog can't be created, it is released at the end of the method.
    const auto dialog = std::make_shared<CDropDownDialog>();
    dialog->SetTitle("Plug-in shell");
    dialog->SetPrompt("Please select the plug-in to insert:");
    for (const char* const entry : {"Chorus", "Flanger", "Ensemble"})
        dialog->AddEntry(entry);
    if (dialog->CreateIn(*this))
        dialog->RunDialog([this, dialog](int selection) {
            // A negative selection means that no entry was chosen.
            Say(selection < 0 ? "No entry" : "Entry " + std::to_string(selection));
        });
}

} // namespace Ardel::GUI::Demo
