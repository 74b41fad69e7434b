#include "platform/display/X11Display.h"

#include "platform/display/LosableDisplay.h"
#include "platform/display/X11Clipboard.h"
#include "platform/display/X11Cursor.h"
#include "platform/display/X11Errors.h"
#include "platform/display/X11Pixels.h"
#include "platform/drawing/Scale.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <unistd.h>

namespace platform {
namespace {

using Connection = ::Display;

constexpr long windowEvents = KeyPressMask | KeyReleaseMask | ButtonPressMask | ButtonReleaseMask |
                              PointerMotionMask | EnterWindowMask | LeaveWindowMask | ExposureMask |
                              StructureNotifyMask | FocusChangeMask | PropertyChangeMask;

// Requests to the window manager say who sends them: 1 is a normal program, and 2 a tool such as a taskbar.
constexpr long fromApplication = 1;

// A property is a list of bytes or of numbers. These are the sizes of one element.
constexpr int bitsOfByte = 8, bitsOfNumber = 32;

// All atoms that this file uses. Requesting them together is faster, because Xlib waits for the server only
// once. Later, it finds them in its cache.
constexpr const char* atoms[] = {"_MOTIF_WM_HINTS",
                                 "_NET_ACTIVE_WINDOW",
                                 "_NET_FRAME_EXTENTS",
                                 "_NET_SUPPORTING_WM_CHECK",
                                 "_NET_WM_NAME",
                                 "_NET_WM_PID",
                                 "_NET_WM_STATE",
                                 "_NET_WM_STATE_ABOVE",
                                 "_NET_WM_WINDOW_OPACITY",
                                 "_NET_WM_WINDOW_TYPE",
                                 "_NET_WM_WINDOW_TYPE_DIALOG",
                                 "_NET_WM_WINDOW_TYPE_NORMAL",
                                 "_NET_WM_WINDOW_TYPE_POPUP_MENU",
                                 "_NET_WM_WINDOW_TYPE_UTILITY",
                                 "_NET_WORKAREA",
                                 "UTF8_STRING",
                                 "WM_CLIENT_MACHINE",
                                 "WM_DELETE_WINDOW",
                                 "WM_NAME",
                                 "WM_PROTOCOLS",
                                 "WM_STATE"};

void CacheAtoms(Connection* connection) {
    Atom found[std::size(atoms)];
    XInternAtoms(connection, const_cast<char**>(atoms), std::size(atoms), False, found);
}

// Returns the density from the desktop's settings, or 0 if they don't contain it.
int ReadDotsPerInch(Connection* connection) {
    const char* resources = XResourceManagerString(connection);
    const char* found = resources ? std::strstr(resources, "Xft.dpi:") : nullptr;
    return found ? std::atoi(found + std::strlen("Xft.dpi:")) : 0;
}

// 96 dots per inch mean one dot per pixel, 192 mean two, and so on. Densities in between are rounded to the
// nearest number of dots. But the more dots a pixel has, the fewer pixels fit on the screen, and the largest
// dialog must fit.
int DotsPerPixel(int dotsPerInch, const RECT& screen) {
    constexpr int usualDensity = 96, mostDots = 8;
    for (int dots = mostDots; dots > 1; --dots) {
        const int density = dots * usualDensity;
        if (dotsPerInch < density - usualDensity / 2) continue;
        // The dialog can be made lower, but only if the user has really asked for pixels of this size.
        const bool isRoundedUp = dotsPerInch < density;
        const int dialogWidth = 800, dialogHeight = isRoundedUp ? 640 : 480;
        if (Width(screen) >= dots * dialogWidth && Height(screen) >= dots * dialogHeight) return dots;
    }
    return 1;
}

} // namespace

X11Display::X11Display(Connection* opened, const XVisualInfo& visual)
    : connection_(opened), root_(DefaultRootWindow(opened)), visualInfo_(visual) {
    StartHandlingErrors(connection_);
    colormap_ = XCreateColormap(connection_, root_, visualInfo_.visual, AllocNone);
    // Otherwise, the server would report a release before each repetition of a held key.
    XkbSetDetectableAutoRepeat(connection_, True, nullptr);
    CacheAtoms(connection_);
    inputMethod_.emplace(connection_);
    deleteWindow_ = GetAtom("WM_DELETE_WINDOW");
    frameExtents_ = GetAtom("_NET_FRAME_EXTENTS");
    // These events are selected before the monitors are read, so that no change in between is missed.
    XSelectInput(connection_, root_, StructureNotifyMask | PropertyChangeMask);
    XRRSelectInput(connection_, root_,
                   RRScreenChangeNotifyMask | RRCrtcChangeNotifyMask | RROutputChangeNotifyMask);
    workArea_ = GetAtom("_NET_WORKAREA");
    const Monitor main = GetMonitorsInDots().front();
    origin_ = {main.place.left, main.place.top};
    scale_ = DotsPerPixel(ReadDotsPerInch(connection_), main.work);
}

X11Display::~X11Display() {
    try {
        while (!windows_.empty())
            Hide(windows_.begin()->first);
        inputMethod_->Close();
        XCloseDisplay(connection_);
    } catch (const DisplayLost&) {
    }
    StopHandlingErrors(connection_);
}

void X11Display::GrabMouse(HWND window) {
    // If an owner without a box has borrowed keys, they were for the popup that had the mouse until now.
    for (auto& [handle, owner] : windows_)
        if (!owner.activeBox) ReturnKeys(owner);
    if (const Native* menu = Find(window)) {
        XGrabPointer(connection_, menu->id, True, ButtonPressMask | ButtonReleaseMask | PointerMotionMask,
                     GrabModeAsync, GrabModeAsync, None, None, CurrentTime);
        if (Native* owner = Find(menu->look.owner)) BorrowKeys(*owner);
    } else {
        XUngrabPointer(connection_, CurrentTime);
    }
    XFlush(connection_);
}

void X11Display::PlaceCaret(HWND window, POINT at) {
    if (const Native* native = Find(window))
        inputMethod_->PlaceCaret(native->id,
                                 {static_cast<short>(at.x * scale_), static_cast<short>(at.y * scale_)});
}

void X11Display::DestroyForeignWindow(uintptr_t id) {
    XDestroyWindow(connection_, id);
    foreignWindows_.erase(id);
    XFlush(connection_);
}

bool X11Display::HasShapes() {
    int firstEvent, firstError;
    return XShapeQueryExtension(connection_, &firstEvent, &firstError);
}

POINT X11Display::GetPointerPosition() {
    POINT point{};
    QueryPointer(point);
    return point;
}

unsigned X11Display::QueryPointer(POINT& point) {
    ::Window rootFound, child;
    int x = 0, y = 0, innerX, innerY;
    unsigned state = 0;
    XQueryPointer(connection_, root_, &rootFound, &child, &x, &y, &innerX, &innerY, &state);
    point = ToPixels(x, y);
    return state;
}

void X11Display::SetProperty(::Window id, const char* name, Atom type, int bits, const void* data,
                             size_t count) {
    XChangeProperty(connection_, id, GetAtom(name), type, bits, PropModeReplace,
                    static_cast<const unsigned char*>(data), static_cast<int>(count));
}

std::vector<long> X11Display::ReadNumberProperty(::Window id, const char* name, Atom type, long maxCount) {
    Atom found;
    int format = 0;
    unsigned long count = 0, rest;
    unsigned char* data = nullptr;
    constexpr long offset = 0;
    constexpr Bool deletesProperty = False;
    XGetWindowProperty(connection_, id, GetAtom(name), offset, maxCount, deletesProperty, type, &found,
                       &format, &count, &rest, &data);
    std::vector<long> numbers;
    if (data && format == bitsOfNumber) { // Xlib stores each 32-bit number in a long
        const long* first = reinterpret_cast<const long*>(data);
        numbers.assign(first, first + count);
    }
    if (data) XFree(data);
    return numbers;
}

void X11Display::AskWindowManager(::Window id, const char* message, const std::array<long, 4>& data) {
    XEvent request{};
    request.xclient.type = ClientMessage;
    request.xclient.window = id;
    request.xclient.message_type = GetAtom(message);
    request.xclient.format = 32;
    std::copy(data.begin(), data.end(), request.xclient.data.l);
    XSendEvent(connection_, root_, False, SubstructureNotifyMask | SubstructureRedirectMask, &request);
}

const std::vector<Monitor>& X11Display::GetMonitorsInDots() {
    if (!cachedMonitors_.empty()) return cachedMonitors_;
    const int number = DefaultScreen(connection_);
    const RECT whole{0, 0, DisplayWidth(connection_, number), DisplayHeight(connection_, number)};
    RECT workArea = whole; // of all monitors together
    if (const auto area = ReadNumberProperty(root_, "_NET_WORKAREA", XA_CARDINAL, 4); area.size() == 4)
        workArea = {static_cast<LONG>(area[0]), static_cast<LONG>(area[1]),
                    static_cast<LONG>(area[0] + area[2]), static_cast<LONG>(area[1] + area[3])};
    constexpr Bool onlyActive = True;
    int count = 0;
    XRRMonitorInfo* found = XRRGetMonitors(connection_, root_, onlyActive, &count);
    for (int i = 0; found && i < count; ++i) {
        const XRRMonitorInfo& monitor = found[i];
        const RECT place{monitor.x, monitor.y, monitor.x + monitor.width, monitor.y + monitor.height};
        const RECT work = Intersect(place, workArea);
        const bool touchesWorkArea = Width(work) > 0;
        // The primary monitor comes first.
        const auto position = monitor.primary ? cachedMonitors_.begin() : cachedMonitors_.end();
        cachedMonitors_.insert(position, {place, touchesWorkArea ? work : place});
    }
    if (found) XRRFreeMonitors(found);
    if (cachedMonitors_.empty()) cachedMonitors_.push_back({whole, workArea});
    return cachedMonitors_;
}

std::vector<Monitor> X11Display::GetMonitors() {
    std::vector<Monitor> all = GetMonitorsInDots();
    for (Monitor& monitor : all)
        monitor = {ToPixels(monitor.place), ToPixels(monitor.work)};
    return all;
}

// `look.place` is the area inside the frame. If the frame's left or top edge would be outside the monitor's
// work area, the window is moved: otherwise the user couldn't reach its title bar. A window that itself
// begins beyond the monitor's edge is left there.
RECT X11Display::GetPlaceInDots(const Native& native, const NativeWindow& look) {
    const RECT place = ToDots(look.place);
    if (look.popup || native.frame.size() != 4) return place;
    const Monitor monitor = FindNearestMonitor({look.place.left, look.place.top});
    const RECT whole = ToDots(monitor.place), work = ToDots(monitor.work);
    // The frame's sizes are in the order left, right, top, bottom.
    const auto frameLeft = static_cast<LONG>(native.frame[0]), frameTop = static_cast<LONG>(native.frame[2]);
    LONG left = place.left, top = place.top;
    // If a panel covers the top 20 dots of the monitor and the title bar has 30, `top` must be at least 50.
    if (left >= whole.left) left = std::max(left, work.left + frameLeft);
    if (top >= whole.top) top = std::max(top, work.top + frameTop);
    return Moved(place, left - place.left, top - place.top);
}

void X11Display::Create(Native& native, const NativeWindow& look) {
    native.isBox = !look.popup && !look.framed && Find(look.owner);
    XSetWindowAttributes attributes{};
    attributes.colormap = colormap_;
    attributes.border_pixel = 0; // required if the visual's depth differs from that of the root window
    attributes.bit_gravity = NorthWestGravity;
    // Window managers must ignore these windows. Some would even move and enlarge a small box.
    attributes.override_redirect = look.popup || native.isBox;
    const RECT place = ToDots(look.place);
    native.id = XCreateWindow(
        connection_, root_, place.left, place.top, static_cast<unsigned>(std::max<LONG>(1, Width(place))),
        static_cast<unsigned>(std::max<LONG>(1, Height(place))), 0, visualInfo_.depth, InputOutput,
        visualInfo_.visual, CWColormap | CWBorderPixel | CWBitGravity | CWOverrideRedirect, &attributes);
    native.graphics = XCreateGC(connection_, native.id, 0, nullptr);
    inputMethod_->AddWindow(native.id, windowEvents);
    XSetWMProtocols(connection_, native.id, &deleteWindow_, 1);
    SetFrameHints(native.id, look);
    NameProgram(native.id);
    // Weston places utility windows in the corner of the screen, so a tool window with an owner is a dialog.
    const Atom type = GetAtom(look.popup   ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                              : look.owner ? "_NET_WM_WINDOW_TYPE_DIALOG"
                              : look.tool  ? "_NET_WM_WINDOW_TYPE_UTILITY"
                                           : "_NET_WM_WINDOW_TYPE_NORMAL");
    SetProperty(native.id, "_NET_WM_WINDOW_TYPE", XA_ATOM, bitsOfNumber, &type, 1);
    XWMHints hints{};
    hints.flags = InputHint | StateHint;
    hints.input = True;
    hints.initial_state = NormalState;
    XSetWMHints(connection_, native.id, &hints);
    if (cursor_) XDefineCursor(connection_, native.id, cursor_);
}

// Tells the window manager whether the window has a frame, and what the user can do with it.
void X11Display::SetFrameHints(::Window id, const NativeWindow& look) {
    constexpr long canResize = 2, canMove = 4, canMinimize = 8, canMaximize = 16, canClose = 32;
    long functions = canMove | canClose;
    if (look.resizable) functions |= canResize;
    if (look.minimizable) functions |= canMinimize;
    if (look.resizable && look.maximizable) functions |= canMaximize;
    constexpr long hasFunctionsAndFrame = 3;
    const struct {
        long contents, functions, frame, unused[2];
    } hints{
        .contents = hasFunctionsAndFrame, .functions = functions, .frame = look.framed ? 1 : 0, .unused = {}};
    const Atom type = GetAtom("_MOTIF_WM_HINTS");
    SetProperty(id, "_MOTIF_WM_HINTS", type, bitsOfNumber, &hints, sizeof hints / sizeof(long));
}

// Taskbars group windows by the program's name, and window managers may have rules for it.
void X11Display::NameProgram(::Window id) {
    XClassHint program{program_invocation_short_name, program_invocation_short_name};
    XSetClassHint(connection_, id, &program);
    const long process = getpid();
    SetProperty(id, "_NET_WM_PID", XA_CARDINAL, bitsOfNumber, &process, 1);
    char machine[256] = "";
    gethostname(machine, sizeof machine - 1);
    SetProperty(id, "WM_CLIENT_MACHINE", XA_STRING, bitsOfByte, machine, std::strlen(machine));
}

void X11Display::UpdateProperties(Native& native, const NativeWindow& look) {
    for (const char* name : {"WM_NAME", "_NET_WM_NAME"})
        SetProperty(native.id, name, GetAtom("UTF8_STRING"), bitsOfByte, look.title.data(),
                    look.title.size());
    if (const Native* owner = Find(look.owner)) {
        const bool isDialog = !look.popup && !native.isBox; // window managers ignore the others
        XSetTransientForHint(connection_, native.id, isDialog ? GetManagedWindow(*owner) : owner->id);
    }
    if (look.opacity < 255) {
        const unsigned long opacity = 0x01010101UL * look.opacity; // 255 would become 0xFFFFFFFF
        SetProperty(native.id, "_NET_WM_WINDOW_OPACITY", XA_CARDINAL, bitsOfNumber, &opacity, 1);
    } else {
        XDeleteProperty(connection_, native.id, GetAtom("_NET_WM_WINDOW_OPACITY"));
    }

    const RECT place = GetPlaceInDots(native, look);
    XSizeHints size{};
    size.flags = PWinGravity | PSize | (look.placed ? USPosition | PPosition : 0);
    size.win_gravity = StaticGravity; // the position is that of the area inside the frame
    size.width = Width(place);
    size.height = Height(place);
    size.x = place.left;
    size.y = place.top;
    if (!look.resizable) {
        size.flags |= PMinSize | PMaxSize;
        size.min_width = size.max_width = size.width;
        size.min_height = size.max_height = size.height;
    }
    XSetWMNormalHints(connection_, native.id, &size);
    if (look.shape != native.look.shape) SetShape(native.id, look.shape);
    if (look.topmost != native.look.topmost) SetTopmost(native.id, look.topmost);
}

void X11Display::SetTopmost(::Window id, bool topmost) {
    const Atom above = GetAtom("_NET_WM_STATE_ABOVE");
    const size_t stateCount = topmost ? 1 : 0;
    SetProperty(id, "_NET_WM_STATE", XA_ATOM, bitsOfNumber, &above, stateCount);
    // Window managers read the property when the window is shown. Later, they only respond to messages.
    constexpr long removeState = 0, addState = 1, noSecondState = 0;
    AskWindowManager(
        id, "_NET_WM_STATE",
        {topmost ? addState : removeState, static_cast<long>(above), noSecondState, fromApplication});
}

void X11Display::SetShape(::Window id, const Region& shape) {
    // An empty region means that the window is rectangular. Without a mask, the server removes the old shape.
    if (shape.IsEmpty()) return XShapeCombineMask(connection_, id, ShapeBounding, 0, 0, None, ShapeSet);
    std::vector<XRectangle> parts;
    for (const RECT& part : shape.Rectangles())
        parts.push_back({static_cast<short>(part.left * scale_), static_cast<short>(part.top * scale_),
                         static_cast<unsigned short>(Width(part) * scale_),
                         static_cast<unsigned short>(Height(part) * scale_)});
    XShapeCombineRectangles(connection_, id, ShapeBounding, 0, 0, parts.data(),
                            static_cast<int>(parts.size()), ShapeSet, YXBanded);
}

void X11Display::Show(HWND window, const NativeWindow& look) {
    Native& native = windows_[window];
    const bool isNew = !native.id;
    if (isNew) {
        Create(native, look);
        UpdateProperties(native, look);
        native.look = look;
        XMapRaised(connection_, native.id);
        SetOwnerHints(window); // after XMapRaised, because window managers immediately look for the owner
    } else {
        if (native.look == look) return;
        UpdateProperties(native, look);
        if (native.look.place != look.place) RequestPlace(native, look);
        native.look = look;
    }
    XFlush(connection_);
}

// Asks the server to move and resize an existing window.
void X11Display::RequestPlace(Native& native, const NativeWindow& look) {
    const RECT place = GetPlaceInDots(native, look);
    const auto width = static_cast<unsigned>(std::max<LONG>(1, Width(place)));
    const auto height = static_cast<unsigned>(std::max<LONG>(1, Height(place)));
    const bool isInsideAnotherProgram = IsInsideAnotherProgram(native);
    native.remainder = {}; // the new place is in whole pixels
    // Events from before the next request are outdated. So it must be the one that moves the window, and
    // IsInsideAnotherProgram, which sends requests itself, must be called first.
    native.lastMoveRequest = NextRequest(connection_);
    if (isInsideAnotherProgram) // the other program chooses the position
        XResizeWindow(connection_, native.id, width, height);
    else
        XMoveResizeWindow(connection_, native.id, place.left, place.top, width, height);
}

// Names `window` as the owner of its dialogs. Showing a window again creates a new native window, while the
// dialogs still refer to the old one.
void X11Display::SetOwnerHints(HWND window) {
    const Native& native = windows_[window];
    for (const auto& [handle, other] : windows_)
        if (other.look.owner == window) XSetTransientForHint(connection_, other.id, GetManagedWindow(native));
}

void X11Display::TakeOutForeignWindows(HWND topLevel) {
    for (auto& [id, container] : foreignWindows_)
        if (container == topLevel) {
            XUnmapWindow(connection_, id);
            XReparentWindow(connection_, id, root_, 0, 0);
            container = nullptr;
        }
}

void X11Display::Hide(HWND window) {
    Native* native = Find(window);
    if (!native) return;
    TakeOutForeignWindows(window); // first, because they must continue to exist
    Native* const holder = Find(GetKeyboardHolder(window));
    if (holder && holder->activeBox == window) SetActiveBox(*holder, nullptr);
    // The box over the window loses the keyboard, too. The server can't report this after the window has been
    // destroyed.
    if (native->activeBox) Report(DisplayEvent::Left, native->activeBox);
    ReturnKeys(*native);
    // Weston shows a destroyed window for another second, and the mouse doesn't reach what is under it.
    if (native->look.popup || native->isBox) {
        const RECT place = ToDots(native->look.place);
        XMoveWindow(connection_, native->id, -Width(place), -Height(place)); // outside the screen
    }
    inputMethod_->RemoveWindow(native->id);
    XFreeGC(connection_, native->graphics);
    XDestroyWindow(connection_, native->id);
    windows_.erase(window);
    XFlush(connection_);
}

// Until PlaceForeignWindow is called, the new window is a hidden child of the root window.
uintptr_t X11Display::CreateForeignWindow() {
    XSetWindowAttributes attributes{};
    attributes.override_redirect = True; // window managers ignore it
    const ::Window id = XCreateWindow(connection_, root_, 0, 0, 1, 1, 0, CopyFromParent, InputOutput,
                                      CopyFromParent, CWOverrideRedirect, &attributes);
    foreignWindows_[id] = nullptr;
    XSync(connection_, False); // the window must exist before a hosted plug-in uses it on another connection
    return id;
}

void X11Display::PlaceForeignWindow(uintptr_t id, const ForeignPlace& wanted) {
    const Native* native = Find(wanted.topLevel);
    HWND& currentTopLevel = foreignWindows_[id];
    const RECT& place = wanted.place;
    if (native && currentTopLevel != wanted.topLevel) {
        XUnmapWindow(connection_, id);
        XReparentWindow(connection_, id, native->id, place.left * scale_, place.top * scale_);
        currentTopLevel = wanted.topLevel;
    }
    XMoveResizeWindow(connection_, id, place.left * scale_, place.top * scale_,
                      static_cast<unsigned>(std::max<LONG>(1, Width(place) * scale_)),
                      static_cast<unsigned>(std::max<LONG>(1, Height(place) * scale_)));
    if (native && wanted.shown)
        XMapWindow(connection_, id);
    else
        XUnmapWindow(connection_, id);
    XFlush(connection_);
}

// Returns None for the root window and for windows that no longer exist.
::Window X11Display::GetParent(::Window window) {
    ::Window top, parent = None, *children = nullptr;
    unsigned count;
    if (!XQueryTree(connection_, window, &top, &parent, &children, &count)) return None;
    if (children) XFree(children);
    return parent;
}

// True if the window or any window inside it has the keyboard.
bool X11Display::HasKeyboardInside(::Window window) {
    ::Window at = None;
    int revertTo;
    XGetInputFocus(connection_, &at, &revertTo);
    while (at != None && at != PointerRoot && at != window)
        at = GetParent(at);
    return at == window;
}

// Window managers set WM_STATE for the windows of programs, but not for the frames around them. When they
// stop managing a window, some delete the property, and others set it to WithdrawnState.
std::optional<long> X11Display::ReadManagerState(::Window window) {
    const std::vector<long> state = ReadNumberProperty(window, "WM_STATE", GetAtom("WM_STATE"), 1);
    return state.empty() ? std::nullopt : std::optional(state.front());
}

// If another program has put `window` into its own, returns that program's window. Returns None if there is
// no such program, or if that program has hidden its window.
::Window X11Display::FindProgramAround(const Native& window) {
    if (!window.mayBeInsideAnotherProgram) return None; // the requests below take long on a slow connection
    for (::Window at = GetParent(window.id); at != None && at != root_; at = GetParent(at))
        if (ReadManagerState(at).value_or(WithdrawnState) != WithdrawnState) return at;
    return None;
}

// If another program has put `window` into its own, window managers know only that program's window. Dialogs
// must name it as their owner, or it would cover them when the user clicks it.
::Window X11Display::GetManagedWindow(const Native& window) {
    const ::Window program = FindProgramAround(window);
    return program == None ? window.id : program;
}

bool X11Display::IsInsideAnotherProgram(const Native& window) {
    // FindProgramAround doesn't find a program that has hidden its window. But many window managers mark
    // `window` as withdrawn when another program takes it.
    return ReadManagerState(window.id) == WithdrawnState || FindProgramAround(window) != None;
}

void X11Display::Activate(HWND window) {
    const HWND holderHandle = GetKeyboardHolder(window);
    Native* const holder = Find(holderHandle);
    if (!holder) return;
    const HWND box = holderHandle == window ? nullptr : window; // a box leaves the keyboard to its owner
    SetActiveBox(*holder, box);
    const bool hasManager = !ReadNumberProperty(root_, "_NET_SUPPORTING_WM_CHECK", XA_WINDOW, 1).empty();
    if (hasManager) AskWindowManager(holder->id, "_NET_ACTIVE_WINDOW", {fromApplication});
    // Without a window manager, the window must take the keyboard itself. This is also necessary if a hosted
    // plug-in has given the keyboard to its own window inside this one: the window manager then still regards
    // this window as active, and may ignore the request.
    const bool hasForeignWindow = std::ranges::any_of(
        foreignWindows_, [holderHandle](const auto& foreign) { return foreign.second == holderHandle; });
    const bool mustTakeKeyboard = !hasManager || (hasForeignWindow && HasKeyboardInside(holder->id));
    if (mustTakeKeyboard) XSetInputFocus(connection_, holder->id, RevertToParent, CurrentTime);
    XFlush(connection_);
}

bool X11Display::IsUnderPointer(::Window window) {
    // XQueryPointer returns the child window at the pointer. The search begins with the children of the root.
    ::Window at = root_;
    while (at != None && at != window) {
        ::Window top, inside = None;
        int x, y, innerX, innerY;
        unsigned state;
        if (!XQueryPointer(connection_, at, &top, &inside, &x, &y, &innerX, &innerY, &state)) return false;
        at = inside;
    }
    return at == window;
}

void X11Display::SetCursor(const std::shared_ptr<const IconImage>& image) {
    const ::Cursor cursor = CreateX11Cursor(connection_, visualInfo_.visual, image.get(), scale_);
    for (const auto& [handle, native] : windows_)
        XDefineCursor(connection_, native.id, cursor);
    if (cursor_) XFreeCursor(connection_, cursor_);
    cursor_ = cursor;
    XFlush(connection_);
}

void X11Display::Present(HWND window, const PixelBuffer& buffer, const Region& changed) {
    const Native* native = Find(window);
    // The server ignores what is drawn in a window that isn't shown yet. It sends an Expose event later.
    if (!native || !native->isMapped || buffer.pixels.empty()) return;
    const X11Target target{connection_, visualInfo_, native->id, native->graphics};
    for (const RECT& part : changed.Rectangles()) {
        if (scale_ == 1) {
            PutPixels(target, {part.left, part.top}, buffer.pixels.data(), buffer.width, part);
            continue;
        }
        const int width = Width(part) * scale_, height = Height(part) * scale_;
        const std::vector<uint32_t> enlarged =
            drawing::Enlarge(buffer.pixels.data(), buffer.width, part, scale_);
        PutPixels(target, {part.left * scale_, part.top * scale_}, enlarged.data(), width,
                  {0, 0, width, height});
    }
    XFlush(connection_);
}

void X11Display::KeepFrameOnScreen(HWND window) {
    Native& native = windows_[window];
    if (IsInsideAnotherProgram(native)) return; // the other program chooses the position
    native.frame = ReadNumberProperty(native.id, "_NET_FRAME_EXTENTS", XA_CARDINAL, 4);
    const RECT wanted = GetPlaceInDots(native, native.look), current = ToDots(native.look.place);
    if (wanted != current && native.look.placed) XMoveWindow(connection_, native.id, wanted.left, wanted.top);
}

std::unique_ptr<platform::Display> OpenX11Display() {
    Connection* connection = XOpenDisplay(nullptr);
    if (!connection) return nullptr;
    const std::optional<XVisualInfo> visual = FindVisual(connection);
    if (!visual) {
        XCloseDisplay(connection);
        return nullptr;
    }
    ConnectX11Clipboard();
    try {
        return MakeLosable(std::make_unique<X11Display>(connection, *visual));
    } catch (const DisplayLost&) {
        return nullptr;
    }
}

} // namespace platform
