#include "platform/display/X11Clipboard.h"

#include "platform/Clipboard.h"
#include "platform/Utf8.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <list>
#include <memory>
#include <mutex>
#include <poll.h>
#include <thread>
#include <utility>
#include <vector>
#include <xcb/xcb.h>

namespace platform {
namespace {

using namespace std::chrono_literals;

constexpr auto answerTimeout = 1500ms;
// If the program that owns the clipboard doesn't answer, it isn't asked again for this long. Otherwise, each
// look at the clipboard would wait for the timeout.
constexpr auto unresponsivePause = 10s;
// Longer contents are transferred in pieces of this size.
constexpr size_t pieceBytes = 200'000;

// A property is a list of bytes or of numbers. These are the sizes of one element.
constexpr uint8_t bitsOfByte = 8, bitsOfNumber = 32;

constexpr uint8_t withoutSentFlag = 0x7F; // the flag marks events that a program has sent

struct FreeReply {
    void operator()(void* reply) const { std::free(reply); }
};
template <class Reply>
std::unique_ptr<Reply, FreeReply> ToUniquePtr(Reply* reply) {
    return std::unique_ptr<Reply, FreeReply>(reply);
}

// The window is never shown: it only exchanges data with other programs.
xcb_window_t CreateHiddenWindow(xcb_connection_t* connection) {
    const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
    const xcb_window_t window = xcb_generate_id(connection);
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(connection, XCB_COPY_FROM_PARENT, window, screen->root, -1, -1, 1, 1, 0,
                      XCB_WINDOW_CLASS_INPUT_OUTPUT, screen->root_visual, XCB_CW_EVENT_MASK, &events);
    return window;
}

// A worker thread answers the requests of other programs, even while the threads with windows are busy. To
// read the content of another program, a thread uses a second connection, on which it waits for the answer.
class X11Clipboard final : public IClipboardDisplay {
public:
    explicit X11Clipboard(xcb_connection_t* connection)
        : connection_(connection), window_(CreateHiddenWindow(connection)) {
        const std::pair<xcb_atom_t&, std::string> atoms[] = {{clipboard_, "CLIPBOARD"},
                                                             {targets_, "TARGETS"},
                                                             {timestamp_, "TIMESTAMP"},
                                                             {incremental_, "INCR"},
                                                             {utf8_, "UTF8_STRING"},
                                                             {utf8Mime_, "text/plain;charset=utf-8"},
                                                             {text_, "TEXT"},
                                                             {receiveProperty_, "CLIPBOARD_ARRIVAL"},
                                                             {clockProperty_, "CLIPBOARD_CLOCK"},
                                                             {stopMessage_, "CLIPBOARD_STOP"}};
        // Sending all requests before waiting for the first reply saves time on a slow connection.
        std::vector<xcb_intern_atom_cookie_t> cookies;
        for (const auto& [atom, name] : atoms)
            cookies.push_back(RequestAtom(name));
        for (size_t i = 0; i < cookies.size(); ++i)
            atoms[i].first = ReceiveAtom(cookies[i]);
        worker_ = std::thread([this] { HandleEvents(); });
        ConnectClipboard(this);
    }

    ~X11Clipboard() {
        ConnectClipboard(nullptr);
        xcb_client_message_event_t goodbye{};
        goodbye.response_type = XCB_CLIENT_MESSAGE;
        goodbye.format = 32;
        goodbye.window = window_;
        goodbye.type = stopMessage_;
        xcb_send_event(connection_, false, window_, 0, reinterpret_cast<const char*>(&goodbye));
        xcb_flush(connection_);
        worker_.join();
        xcb_disconnect(connection_);
        xcb_disconnect(reader_);
    }

    bool IsForeign() override {
        const xcb_window_t owner = GetOwner();
        return owner != XCB_NONE && owner != window_;
    }

    std::vector<UINT> GetForeignFormats() override {
        std::string bytes;
        std::vector<UINT> formats;
        if (!RequestContent(targets_, bytes)) return formats;
        std::vector<xcb_atom_t> atoms(bytes.size() / sizeof(xcb_atom_t));
        std::copy_n(bytes.data(), atoms.size() * sizeof(xcb_atom_t), reinterpret_cast<char*>(atoms.data()));
        for (xcb_atom_t atom : atoms) {
            const UINT format = ToFormat(atom);
            if (format && std::find(formats.begin(), formats.end(), format) == formats.end())
                formats.push_back(format);
        }
        return formats;
    }

    bool ReadForeign(UINT format, std::string& bytes) override {
        if (format != CF_TEXT) return RequestContent(ToTarget(format), bytes);
        if (!RequestContent(utf8_, bytes)) {
            std::string latin;
            if (!RequestContent(XCB_ATOM_STRING, latin)) return false;
            bytes.clear();
            for (const unsigned char c : latin)
                AppendCharacter(bytes, c);
        }
        bytes += '\0'; // CF_TEXT ends with a zero
        return true;
    }

    void Claim() override {
        std::lock_guard guard(readerLock_);
        if (!PrepareReader()) return;
        // A claim must contain the server's time. To get it, a property is changed: the resulting event
        // contains the time.
        xcb_change_property(reader_, XCB_PROP_MODE_REPLACE, readerWindow_, clockProperty_, XCB_ATOM_INTEGER,
                            bitsOfNumber, 0, nullptr);
        const auto event = WaitForProperty(clockProperty_);
        if (!event) return;
        claimTime_ = event->time;
        // The worker thread receives the requests of other programs, so the claim is made on its connection.
        xcb_set_selection_owner(connection_, window_, clipboard_, event->time);
        xcb_flush(connection_);
    }

private:
    struct Transfer { // to another program, in several pieces
        xcb_window_t to;
        xcb_atom_t property, type;
        std::string bytes;
        size_t sent = 0;
        std::chrono::steady_clock::time_point lastPieceTime = std::chrono::steady_clock::now();
    };

    xcb_intern_atom_cookie_t RequestAtom(const std::string& name) {
        return xcb_intern_atom(connection_, false, static_cast<uint16_t>(name.size()), name.data());
    }
    xcb_atom_t ReceiveAtom(xcb_intern_atom_cookie_t cookie) {
        const auto reply = ToUniquePtr(xcb_intern_atom_reply(connection_, cookie, nullptr));
        return reply ? reply->atom : xcb_atom_t{};
    }

    // Asks on the connection that also makes our claims. On the other one, the server could answer before it
    // handles a claim that was sent earlier, and our own content would look foreign.
    xcb_window_t GetOwner() const {
        const auto reply = ToUniquePtr(xcb_get_selection_owner_reply(
            connection_, xcb_get_selection_owner(connection_, clipboard_), nullptr));
        return reply ? reply->owner : xcb_window_t{XCB_NONE};
    }

    bool IsText(xcb_atom_t target) const {
        return target == utf8_ || target == utf8Mime_ || target == text_ || target == XCB_ATOM_STRING;
    }

    // In X11, a target is either a content format or another kind of request. Returns 0 for such a request.
    UINT ToFormat(xcb_atom_t target) {
        if (IsText(target)) return CF_TEXT;
        const auto reply = ToUniquePtr(
            xcb_get_atom_name_reply(connection_, xcb_get_atom_name(connection_, target), nullptr));
        if (!reply) return 0;
        const std::string name(xcb_get_atom_name_name(reply.get()),
                               xcb_get_atom_name_name_length(reply.get()));
        for (const char* other : {"TARGETS", "TIMESTAMP", "MULTIPLE", "SAVE_TARGETS", "DELETE"})
            if (name == other) return 0;
        return RegisterClipboardFormatA(name.c_str());
    }

    xcb_atom_t ToTarget(UINT format) {
        char name[256];
        if (!GetClipboardFormatNameA(format, name, sizeof name)) return XCB_ATOM_NONE;
        return ReceiveAtom(RequestAtom(name));
    }

    // ---- reading the contents of other programs

    // Opens the second connection if necessary. Returns false if the server can't be reached.
    bool PrepareReader() {
        // After the server has ended, a new one may have the same address, but it doesn't know our window.
        if (xcb_connection_has_error(connection_)) return false;
        if (!reader_ || xcb_connection_has_error(reader_)) {
            xcb_disconnect(reader_);
            reader_ = xcb_connect(nullptr, nullptr);
            if (xcb_connection_has_error(reader_)) return false;
            readerWindow_ = CreateHiddenWindow(reader_);
        }
        while (ToUniquePtr(xcb_poll_for_event(reader_))) {
            // Discards answers to earlier requests that have arrived after the timeout.
        }
        return true;
    }

    // Returns null if xcb hasn't received such an event yet. Discards the events before it.
    template <class Event, class Condition>
    std::unique_ptr<Event, FreeReply> TakeReceivedEvent(uint8_t type, Condition isWanted) {
        while (auto event = ToUniquePtr(reinterpret_cast<Event*>(xcb_poll_for_event(reader_))))
            if ((event->response_type & withoutSentFlag) == type && isWanted(*event)) return event;
        return nullptr;
    }

    // Returns null if no such event arrives during answerTimeout, or if the connection is lost.
    template <class Event, class Condition>
    std::unique_ptr<Event, FreeReply> WaitFor(uint8_t type, Condition isWanted) {
        const auto end = std::chrono::steady_clock::now() + answerTimeout;
        xcb_flush(reader_);
        while (true) {
            // xcb may have received the event together with the reply to an earlier request. In that case,
            // poll wouldn't notice it.
            if (auto event = TakeReceivedEvent<Event>(type, isWanted)) return event;
            const auto rest =
                std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
            if (rest <= 0ms || xcb_connection_has_error(reader_)) return nullptr;
            pollfd source{xcb_get_file_descriptor(reader_), POLLIN, 0};
            poll(&source, 1, static_cast<int>(rest.count()));
        }
    }

    // Waits until this property of the reader's window gets a new value.
    std::unique_ptr<xcb_property_notify_event_t, FreeReply> WaitForProperty(xcb_atom_t property) {
        return WaitFor<xcb_property_notify_event_t>(XCB_PROPERTY_NOTIFY, [&](const auto& event) {
            return event.atom == property && event.state == XCB_PROPERTY_NEW_VALUE;
        });
    }

    bool RequestContent(xcb_atom_t target, std::string& bytes) {
        if (target == XCB_ATOM_NONE) return false;
        std::lock_guard guard(readerLock_);
        if (!PrepareReader()) return false;
        const xcb_window_t owner = GetOwner();
        if (owner == unresponsiveOwner_ && std::chrono::steady_clock::now() < ignoreOwnerUntil_) return false;
        xcb_delete_property(reader_, readerWindow_, receiveProperty_);
        xcb_convert_selection(reader_, readerWindow_, clipboard_, target, receiveProperty_, XCB_CURRENT_TIME);
        const auto answer = WaitFor<xcb_selection_notify_event_t>(
            XCB_SELECTION_NOTIFY, [&](const auto& event) { return event.target == target; });
        if (!answer) {
            IgnoreForAWhile(owner);
            return false;
        }
        if (answer->property == XCB_ATOM_NONE) return false; // the owner has refused, or there is none
        const xcb_atom_t type = TakeReceivedBytes(bytes);
        const bool isAnnouncement = type == incremental_; // then the content follows in pieces
        if (!isAnnouncement) return type != XCB_ATOM_NONE;
        const bool isComplete = ReceivePieces(bytes);
        if (!isComplete) IgnoreForAWhile(owner);
        return isComplete;
    }

    void IgnoreForAWhile(xcb_window_t owner) {
        unresponsiveOwner_ = owner;
        ignoreOwnerUntil_ = std::chrono::steady_clock::now() + unresponsivePause;
    }

    // The last piece is empty. Returns false if it doesn't arrive.
    bool ReceivePieces(std::string& bytes) {
        bytes.clear();
        while (WaitForProperty(receiveProperty_)) {
            // `piece` is also empty if there is no property, but then more pieces may follow.
            std::string piece;
            const bool isReceived = TakeReceivedBytes(piece) != XCB_ATOM_NONE;
            if (isReceived && piece.empty()) return true;
            bytes += piece;
        }
        return false;
    }

    // Reads and deletes the property. The other program then writes the next piece, if there is one. Returns
    // the property's type, or XCB_ATOM_NONE if there is no such property or the connection is lost.
    xcb_atom_t TakeReceivedBytes(std::string& bytes) {
        constexpr bool deletes = true;
        constexpr uint32_t everything = 0x1FFFFFFF; // in units of 4 bytes
        const auto reply = ToUniquePtr(
            xcb_get_property_reply(reader_,
                                   xcb_get_property(reader_, deletes, readerWindow_, receiveProperty_,
                                                    XCB_GET_PROPERTY_TYPE_ANY, 0, everything),
                                   nullptr));
        if (!reply) return XCB_ATOM_NONE;
        bytes.assign(static_cast<const char*>(xcb_get_property_value(reply.get())),
                     static_cast<size_t>(xcb_get_property_value_length(reply.get())));
        return reply->type;
    }

    // ---- answering the requests of other programs

    void WriteProperty(xcb_window_t to, xcb_atom_t property, xcb_atom_t type, uint8_t format,
                       const void* data, size_t count) {
        xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, to, property, type, format,
                            static_cast<uint32_t>(count), data);
    }

    void OnSelectionRequest(const xcb_selection_request_event_t& event) {
        // Some old programs don't name a property. By convention, the target is used instead.
        const xcb_atom_t property = event.property != XCB_ATOM_NONE ? event.property : event.target;
        xcb_selection_notify_event_t answer{};
        answer.response_type = XCB_SELECTION_NOTIFY;
        answer.time = event.time;
        answer.requestor = event.requestor;
        answer.selection = event.selection;
        answer.target = event.target;
        answer.property =
            WriteContent(event.requestor, event.target, property) ? property : xcb_atom_t{XCB_ATOM_NONE};
        constexpr bool propagate = false;
        constexpr uint32_t toCreatorOfWindow = 0; // what an empty event mask means
        xcb_send_event(connection_, propagate, event.requestor, toCreatorOfWindow,
                       reinterpret_cast<const char*>(&answer));
        xcb_flush(connection_);
    }

    void WriteTargets(xcb_window_t to, xcb_atom_t property) {
        std::vector<xcb_atom_t> atoms{targets_, timestamp_};
        for (UINT format : GetOwnClipboardFormats()) {
            if (format == CF_TEXT)
                atoms.insert(atoms.end(), {utf8_, utf8Mime_, text_});
            else if (const xcb_atom_t atom = ToTarget(format))
                atoms.push_back(atom);
        }
        WriteProperty(to, property, XCB_ATOM_ATOM, bitsOfNumber, atoms.data(), atoms.size());
    }

    // Only announces the content. SendNextPiece then sends it when the other program asks for the pieces.
    void BeginTransfer(xcb_window_t to, xcb_atom_t property, xcb_atom_t type, std::string bytes) {
        const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE, size = static_cast<uint32_t>(bytes.size());
        xcb_change_window_attributes(connection_, to, XCB_CW_EVENT_MASK, &events);
        WriteProperty(to, property, incremental_, bitsOfNumber, &size, 1);
        // Transfers that the other program has abandoned are removed.
        std::erase_if(transfers_, [](const Transfer& transfer) {
            return std::chrono::steady_clock::now() - transfer.lastPieceTime > 60s;
        });
        transfers_.push_back({to, property, type, std::move(bytes)});
    }

    // Returns false if the clipboard can't be read as `target`.
    bool WriteContent(xcb_window_t to, xcb_atom_t target, xcb_atom_t property) {
        if (target == targets_) {
            WriteTargets(to, property);
            return true;
        }
        if (target == timestamp_) {
            const xcb_timestamp_t time = claimTime_;
            WriteProperty(to, property, XCB_ATOM_INTEGER, bitsOfNumber, &time, 1);
            return true;
        }
        if (target == XCB_ATOM_STRING) return false; // this means Latin-1, but our text is in UTF-8
        const UINT format = ToFormat(target);
        std::string bytes;
        if (!format || !ReadOwnClipboard(format, bytes)) return false;
        if (format == CF_TEXT) { // other programs expect neither the final zero nor "\r\n"
            bytes.resize(std::min(bytes.find('\0'), bytes.size()));
            std::erase(bytes, '\r');
        }
        const bool isAnyText = target == text_; // the other program accepts any encoding
        const xcb_atom_t type = isAnyText ? utf8_ : target;
        if (bytes.size() <= pieceBytes)
            WriteProperty(to, property, type, bitsOfByte, bytes.data(), bytes.size());
        else
            BeginTransfer(to, property, type, std::move(bytes));
        return true;
    }

    // The other program asks for the next piece by deleting the property. The last piece is followed by an
    // empty one, which ends the transfer.
    void SendNextPiece(xcb_window_t to, xcb_atom_t property) {
        const auto transfer = std::find_if(transfers_.begin(), transfers_.end(), [&](const Transfer& t) {
            return t.to == to && t.property == property;
        });
        if (transfer == transfers_.end()) return;
        const size_t size = std::min(pieceBytes, transfer->bytes.size() - transfer->sent);
        WriteProperty(to, property, transfer->type, bitsOfByte, transfer->bytes.data() + transfer->sent,
                      size);
        transfer->sent += size;
        transfer->lastPieceTime = std::chrono::steady_clock::now();
        if (size == 0) transfers_.erase(transfer);
        xcb_flush(connection_);
    }

    // Opens the second connection early, because the server may not accept new ones later, and on the worker
    // thread, so that the program's start doesn't wait for it. If another thread holds the lock, that thread
    // is opening the connection itself.
    void OpenReader() {
        const std::unique_lock guard(readerLock_, std::try_to_lock);
        if (guard) PrepareReader();
    }

    void HandleEvents() {
        OpenReader();
        while (const auto event = ToUniquePtr(xcb_wait_for_event(connection_))) {
            switch (event->response_type & withoutSentFlag) {
            case XCB_PROPERTY_NOTIFY: {
                const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(*event);
                if (change.state == XCB_PROPERTY_DELETE) SendNextPiece(change.window, change.atom);
                break;
            }
            case XCB_SELECTION_REQUEST:
                OnSelectionRequest(reinterpret_cast<const xcb_selection_request_event_t&>(*event));
                break;
            case XCB_CLIENT_MESSAGE:
                if (reinterpret_cast<const xcb_client_message_event_t&>(*event).type == stopMessage_) return;
                break;
            }
        }
    }

    xcb_connection_t* const connection_;
    const xcb_window_t window_; // owns our content
    xcb_atom_t clipboard_, targets_, timestamp_, incremental_, utf8_, utf8Mime_, text_, receiveProperty_,
        clockProperty_, stopMessage_;
    std::atomic<xcb_timestamp_t> claimTime_ = XCB_CURRENT_TIME;
    std::list<Transfer> transfers_; // only used by the worker thread

    // Guards the members below. The worker thread must never wait for this lock: the thread that holds it may
    // be waiting for a program that in turn waits for the worker thread.
    std::mutex readerLock_;
    xcb_connection_t* reader_ = nullptr; // opened by the worker thread, and again if it is lost
    xcb_window_t readerWindow_ = XCB_NONE;
    xcb_window_t unresponsiveOwner_ = XCB_NONE;
    std::chrono::steady_clock::time_point ignoreOwnerUntil_;

    std::thread worker_;
};

} // namespace

void ConnectX11Clipboard() {
    static const std::unique_ptr<X11Clipboard> clipboard = []() -> std::unique_ptr<X11Clipboard> {
        xcb_connection_t* connection = xcb_connect(nullptr, nullptr);
        if (!xcb_connection_has_error(connection)) return std::make_unique<X11Clipboard>(connection);
        xcb_disconnect(connection);
        return nullptr;
    }();
}

} // namespace platform
