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

// All that are asked for below. Xlib remembers them, and each by itself is a way to the server and back.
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
                                 "WM_PROTOCOLS"};

void LearnAtoms(Connection* connection) {
    Atom found[std::size(atoms)];
    XInternAtoms(connection, const_cast<char**>(atoms), std::size(atoms), False, found);
}

// By the server's resources; 96 dots an inch are usual. What is only rounded up leaves room for the
// largest dialog and its frame, in pixels. Where so much is asked for, dialogs have to be lower.
int DotsPerPixel(Connection* connection, const RECT& screen) {
    const char* resources = XResourceManagerString(connection);
    const char* found = resources ? std::strstr(resources, "Xft.dpi:") : nullptr;
    const int dotsPerInch = found ? std::atoi(found + std::strlen("Xft.dpi:")) : 0;
    const auto limit = [&](int scale, LONG width, LONG height) {
        return static_cast<int>(
            std::min({LONG{scale}, Width(screen) / width, Height(screen) / height, LONG{8}}));
    };
    return std::max({1, limit(dotsPerInch / 96, 800, 480), limit((dotsPerInch + 48) / 96, 800, 640)});
}

} // namespace

X11Display::X11Display(Connection* opened, const XVisualInfo& visual)
    : connection_(opened), root_(DefaultRootWindow(opened)), visualInfo_(visual) {
    AdoptErrors(connection_);
    colormap_ = XCreateColormap(connection_, root_, visualInfo_.visual, AllocNone);
    XkbSetDetectableAutoRepeat(connection_, True, nullptr);
    LearnAtoms(connection_);
    inputMethod_.emplace(connection_);
    deleteWindow_ = Intern("WM_DELETE_WINDOW");
    frameExtents_ = Intern("_NET_FRAME_EXTENTS");
    // Who asks for the monitors hears what changes them from now on.
    XSelectInput(connection_, root_, StructureNotifyMask | PropertyChangeMask);
    XRRSelectInput(connection_, root_,
                   RRScreenChangeNotifyMask | RRCrtcChangeNotifyMask | RROutputChangeNotifyMask);
    workArea_ = Intern("_NET_WORKAREA");
    const Monitor main = MonitorsInDots().front();
    origin_ = {main.place.left, main.place.top};
    scale_ = DotsPerPixel(connection_, main.work);
}

X11Display::~X11Display() {
    try {
        while (!windows_.empty())
            Hide(windows_.begin()->first);
        inputMethod_->End();
        XCloseDisplay(connection_);
    } catch (const DisplayLost&) {
    }
    ReleaseErrors(connection_);
}

void X11Display::Grab(HWND window) {
    if (const Native* native = Find(window))
        XGrabPointer(connection_, native->id, True, ButtonPressMask | ButtonReleaseMask | PointerMotionMask,
                     GrabModeAsync, GrabModeAsync, None, None, CurrentTime);
    else
        XUngrabPointer(connection_, CurrentTime);
    XFlush(connection_);
}

void X11Display::PlaceCaret(HWND window, POINT at) {
    if (const Native* native = Find(window))
        inputMethod_->PlaceCaret(native->id,
                                 {static_cast<short>(at.x * scale_), static_cast<short>(at.y * scale_)});
}

void X11Display::EndForeign(uintptr_t id) {
    XDestroyWindow(connection_, id);
    foreign_.erase(id);
    XFlush(connection_);
}

bool X11Display::HasShapes() {
    int firstEvent, firstError;
    return XShapeQueryExtension(connection_, &firstEvent, &firstError);
}

POINT X11Display::Pointer() {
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
    XChangeProperty(connection_, id, Intern(name), type, bits, PropModeReplace,
                    static_cast<const unsigned char*>(data), static_cast<int>(count));
}

std::vector<long> X11Display::ReadNumbers(::Window id, const char* name, Atom type, long most) {
    Atom found;
    int format = 0;
    unsigned long count = 0, rest;
    unsigned char* data = nullptr;
    XGetWindowProperty(connection_, id, Intern(name), 0, most, False, type, &found, &format, &count, &rest,
                       &data);
    std::vector<long> numbers;
    if (data && format == 32) {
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
    request.xclient.message_type = Intern(message);
    request.xclient.format = 32;
    std::copy(data.begin(), data.end(), request.xclient.data.l);
    XSendEvent(connection_, root_, False, SubstructureNotifyMask | SubstructureRedirectMask, &request);
}

const std::vector<Monitor>& X11Display::MonitorsInDots() {
    if (!monitors_.empty()) return monitors_;
    const int number = DefaultScreen(connection_);
    const RECT whole{0, 0, DisplayWidth(connection_, number), DisplayHeight(connection_, number)};
    RECT free = whole;
    if (const auto area = ReadNumbers(root_, "_NET_WORKAREA", XA_CARDINAL, 4); area.size() == 4)
        free = {static_cast<LONG>(area[0]), static_cast<LONG>(area[1]), static_cast<LONG>(area[0] + area[2]),
                static_cast<LONG>(area[1] + area[3])};
    int count = 0;
    XRRMonitorInfo* found = XRRGetMonitors(connection_, root_, True, &count);
    for (int i = 0; found && i < count; ++i) {
        const XRRMonitorInfo& one = found[i];
        const RECT place{one.x, one.y, one.x + one.width, one.y + one.height};
        const RECT work = Intersect(place, free);
        monitors_.insert(one.primary ? monitors_.begin() : monitors_.end(),
                         {place, Width(work) > 0 ? work : place});
    }
    if (found) XRRFreeMonitors(found);
    if (monitors_.empty()) monitors_.push_back({whole, free});
    return monitors_;
}

std::vector<Monitor> X11Display::Monitors() {
    std::vector<Monitor> all = MonitorsInDots();
    for (Monitor& monitor : all)
        monitor = {ToPixels(monitor.place), ToPixels(monitor.work)};
    return all;
}

// The program places the area inside the frame. Where that starts on the screen, its
// frame must not lie beyond the edge: nobody could move the window by its title.
RECT X11Display::PlaceInDots(const Native& native, const NativeWindow& look) {
    const RECT place = ToDots(look.place);
    if (look.popup || native.frame.size() != 4) return place;
    const Monitor monitor = MonitorAt({look.place.left, look.place.top});
    const RECT whole = ToDots(monitor.place), work = ToDots(monitor.work);
    const auto missing = [](LONG start, LONG edge, LONG workEdge, long frame) {
        return start < edge ? 0 : std::max<LONG>(0, workEdge + static_cast<LONG>(frame) - start);
    };
    return Moved(place, missing(place.left, whole.left, work.left, native.frame[0]),
                 missing(place.top, whole.top, work.top, native.frame[2]));
}

void X11Display::Create(Native& native, const NativeWindow& look) {
    XSetWindowAttributes attributes{};
    attributes.colormap = colormap_;
    attributes.border_pixel = 0;
    attributes.bit_gravity = NorthWestGravity;
    attributes.override_redirect = look.popup;
    const RECT place = ToDots(look.place);
    native.id = XCreateWindow(
        connection_, root_, place.left, place.top, static_cast<unsigned>(std::max<LONG>(1, Width(place))),
        static_cast<unsigned>(std::max<LONG>(1, Height(place))), 0, visualInfo_.depth, InputOutput,
        visualInfo_.visual, CWColormap | CWBorderPixel | CWBitGravity | CWOverrideRedirect, &attributes);
    native.graphics = XCreateGC(connection_, native.id, 0, nullptr);
    inputMethod_->Add(native.id, windowEvents);
    XSetWMProtocols(connection_, native.id, &deleteWindow_, 1);
    // Moving 4, closing 32, then what not every window can; the frame is there or not.
    const long functions = 4 | 32 | (look.resizable ? 2 : 0) | (look.minimizable ? 8 : 0) |
                           (look.resizable && look.maximizable ? 16 : 0);
    const long frame[5] = {3, functions, look.framed ? 1 : 0, 0, 0};
    const Atom frameHints = Intern("_MOTIF_WM_HINTS");
    SetProperty(native.id, "_MOTIF_WM_HINTS", frameHints, 32, frame, 5);
    // Taskbars and rules know windows by their program.
    XClassHint program{program_invocation_short_name, program_invocation_short_name};
    XSetClassHint(connection_, native.id, &program);
    const long process = getpid();
    SetProperty(native.id, "_NET_WM_PID", XA_CARDINAL, 32, &process, 1);
    char machine[256] = "";
    gethostname(machine, sizeof machine - 1);
    SetProperty(native.id, "WM_CLIENT_MACHINE", XA_STRING, 8, machine, std::strlen(machine));
    const Atom type = Intern(look.popup   ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                             : look.tool  ? "_NET_WM_WINDOW_TYPE_UTILITY"
                             : look.owner ? "_NET_WM_WINDOW_TYPE_DIALOG"
                                          : "_NET_WM_WINDOW_TYPE_NORMAL");
    SetProperty(native.id, "_NET_WM_WINDOW_TYPE", XA_ATOM, 32, &type, 1);
    XWMHints hints{};
    hints.flags = InputHint | StateHint;
    hints.input = True;
    hints.initial_state = NormalState;
    XSetWMHints(connection_, native.id, &hints);
    if (cursor_) XDefineCursor(connection_, native.id, cursor_);
}

void X11Display::Describe(Native& native, const NativeWindow& look) {
    for (const char* name : {"WM_NAME", "_NET_WM_NAME"})
        SetProperty(native.id, name, Intern("UTF8_STRING"), 8, look.title.data(), look.title.size());
    if (const Native* owner = Find(look.owner)) XSetTransientForHint(connection_, native.id, owner->id);
    if (look.opacity < 255) {
        const unsigned long opacity = 0x01010101UL * look.opacity;
        SetProperty(native.id, "_NET_WM_WINDOW_OPACITY", XA_CARDINAL, 32, &opacity, 1);
    } else {
        XDeleteProperty(connection_, native.id, Intern("_NET_WM_WINDOW_OPACITY"));
    }

    // The place is that of the window's own area, not of its frame.
    const RECT place = PlaceInDots(native, look);
    XSizeHints size{};
    size.flags = PWinGravity | PSize | (look.placed ? USPosition | PPosition : 0);
    size.win_gravity = StaticGravity;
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

    if (look.topmost == native.look.topmost) return;
    const Atom above = Intern("_NET_WM_STATE_ABOVE");
    SetProperty(native.id, "_NET_WM_STATE", XA_ATOM, 32, &above, look.topmost ? 1 : 0);
    // The property counts before the window is shown, the message afterwards.
    AskWindowManager(native.id, "_NET_WM_STATE", {look.topmost ? 1 : 0, static_cast<long>(above), 0, 1});
}

void X11Display::SetShape(::Window id, const Region& shape) {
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
    if (!isNew && native.look == look) return;
    if (isNew) Create(native, look);
    Describe(native, look);
    if (!isNew && native.look.place != look.place) {
        const RECT place = PlaceInDots(native, look);
        native.remainder = {};
        native.lastPlacing = NextRequest(connection_);
        XMoveResizeWindow(connection_, native.id, place.left, place.top,
                          static_cast<unsigned>(std::max<LONG>(1, Width(place))),
                          static_cast<unsigned>(std::max<LONG>(1, Height(place))));
    }
    native.look = look;
    if (isNew) {
        XMapRaised(connection_, native.id);
        NameAsOwner(window); // a window manager looks for it at once, so it has to be there
    }
    XFlush(connection_);
}

// To those that belong to it, which know only the window that it had before it was hidden.
void X11Display::NameAsOwner(HWND window) {
    const Native& native = windows_[window];
    for (const auto& [handle, other] : windows_)
        if (other.look.owner == window) XSetTransientForHint(connection_, other.id, native.id);
}

void X11Display::Hide(HWND window) {
    const Native* native = Find(window);
    if (!native) return;
    for (auto& [id, topLevel] : foreign_)
        if (topLevel == window) {
            XUnmapWindow(connection_, id);
            XReparentWindow(connection_, id, root_, 0, 0);
            topLevel = nullptr;
        }
    inputMethod_->Remove(native->id);
    XFreeGC(connection_, native->graphics);
    XDestroyWindow(connection_, native->id);
    windows_.erase(window);
    XFlush(connection_);
}

// Other code reaches it by a connection of its own, so the server has to know it already. Until it
// has a place it waits, unseen, on the root: no window manager is to meddle with it.
uintptr_t X11Display::MakeForeign() {
    XSetWindowAttributes attributes{};
    attributes.override_redirect = True;
    const ::Window id = XCreateWindow(connection_, root_, 0, 0, 1, 1, 0, CopyFromParent, InputOutput,
                                      CopyFromParent, CWOverrideRedirect, &attributes);
    foreign_[id] = nullptr;
    XSync(connection_, False);
    return id;
}

void X11Display::PlaceForeign(uintptr_t id, const ForeignPlace& wanted) {
    const Native* native = Find(wanted.topLevel);
    HWND& topLevel = foreign_[id];
    const RECT& place = wanted.place;
    if (native && topLevel != wanted.topLevel) {
        XUnmapWindow(connection_, id);
        XReparentWindow(connection_, id, native->id, place.left * scale_, place.top * scale_);
        topLevel = wanted.topLevel;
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

// Code that draws by itself takes the keyboard for its own windows. To a window manager the window
// around them is active all the same, and it may see no reason to do anything.
bool X11Display::HasKeyboardInside(::Window window) {
    ::Window at = None;
    int whenGone;
    XGetInputFocus(connection_, &at, &whenGone);
    while (at != None && at != PointerRoot && at != window) {
        ::Window top, parent = None, *children = nullptr;
        unsigned count;
        if (!XQueryTree(connection_, at, &top, &parent, &children, &count)) return false;
        if (children) XFree(children);
        at = parent;
    }
    return at == window;
}

// A window manager gives the keyboard to new windows itself and judges requests;
// without one the window takes it.
void X11Display::Activate(HWND window) {
    const Native* native = Find(window);
    if (!native) return;
    const bool managed = !ReadNumbers(root_, "_NET_SUPPORTING_WM_CHECK", XA_WINDOW, 1).empty();
    if (managed) AskWindowManager(native->id, "_NET_ACTIVE_WINDOW", {1});
    const bool hasGuest =
        std::ranges::any_of(foreign_, [window](const auto& guest) { return guest.second == window; });
    if (!managed || (hasGuest && HasKeyboardInside(native->id)))
        XSetInputFocus(connection_, native->id, RevertToParent, CurrentTime);
    XFlush(connection_);
}

bool X11Display::IsUnderPointer(HWND window) {
    const Native* native = Find(window);
    ::Window at = root_;
    while (native && at != None && at != native->id) {
        ::Window top, inside = None;
        int x, y, innerX, innerY;
        unsigned state;
        if (!XQueryPointer(connection_, at, &top, &inside, &x, &y, &innerX, &innerY, &state)) return false;
        at = inside;
    }
    return native && at == native->id;
}

void X11Display::SetCursor(const std::shared_ptr<const IconImage>& image) {
    const ::Cursor made = MakeX11Cursor(connection_, visualInfo_.visual, image.get(), scale_);
    for (const auto& [handle, native] : windows_)
        XDefineCursor(connection_, native.id, made);
    if (cursor_) XFreeCursor(connection_, cursor_);
    cursor_ = made;
    XFlush(connection_);
}

void X11Display::Present(HWND window, const PixelBuffer& buffer, const Region& changed) {
    const Native* native = Find(window);
    // The server forgets what comes before the window is there, and then asks for all of it.
    if (!native || !native->mapped || buffer.pixels.empty()) return;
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
    native.frame = ReadNumbers(native.id, "_NET_FRAME_EXTENTS", XA_CARDINAL, 4);
    const RECT wanted = PlaceInDots(native, native.look), now = ToDots(native.look.place);
    if (wanted != now && native.look.placed) XMoveWindow(connection_, native.id, wanted.left, wanted.top);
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
