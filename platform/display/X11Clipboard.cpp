#include "platform/display/X11Clipboard.h"

#include "platform/Clipboard.h"
#include "platform/Utf8.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <list>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>
#include <xcb/xcb.h>

namespace platform {
namespace {

using namespace std::chrono_literals;

// An owner that gives no sign for so long won't answer any more.
constexpr auto patience = 1500ms;
// It is not asked again for this long, or each look at the clipboard would hang.
constexpr auto grudge = 10s;
// More than this travels in pieces of this size.
constexpr size_t pieceBytes = 200'000;

struct Free {
    void operator()(void* reply) const { std::free(reply); }
};
template <class Reply>
std::unique_ptr<Reply, Free> Own(Reply* reply) {
    return std::unique_ptr<Reply, Free>(reply);
}

// A thread of its own answers other programs, whatever the windows' threads are busy
// with; it is also the one that receives what they answer.
class X11Clipboard final : public IClipboardDisplay {
public:
    explicit X11Clipboard(xcb_connection_t* connection) : connection_(connection) {
        const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
        window_ = xcb_generate_id(connection);
        const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
        xcb_create_window(connection, XCB_COPY_FROM_PARENT, window_, screen->root, -1, -1, 1, 1, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, screen->root_visual, XCB_CW_EVENT_MASK, &events);
        const std::pair<xcb_atom_t&, std::string> atoms[] = {{clipboard_, "CLIPBOARD"},
                                                             {targets_, "TARGETS"},
                                                             {timestamp_, "TIMESTAMP"},
                                                             {incremental_, "INCR"},
                                                             {utf8_, "UTF8_STRING"},
                                                             {utf8Mime_, "text/plain;charset=utf-8"},
                                                             {text_, "TEXT"},
                                                             {arrival_, "CLIPBOARD_ARRIVAL"},
                                                             {clockTick_, "CLIPBOARD_CLOCK"},
                                                             {stop_, "CLIPBOARD_STOP"}};
        std::vector<xcb_intern_atom_cookie_t> asked; // all before the first answer
        for (const auto& [atom, name] : atoms)
            asked.push_back(AskForAtom(name));
        for (size_t i = 0; i < asked.size(); ++i)
            atoms[i].first = TakeAtom(asked[i]);
        worker_ = std::thread([this] { Run(); });
        ConnectClipboard(this);
    }

    ~X11Clipboard() {
        ConnectClipboard(nullptr);
        xcb_client_message_event_t goodbye{};
        goodbye.response_type = XCB_CLIENT_MESSAGE;
        goodbye.format = 32;
        goodbye.window = window_;
        goodbye.type = stop_;
        xcb_send_event(connection_, false, window_, 0, reinterpret_cast<const char*>(&goodbye));
        xcb_flush(connection_);
        worker_.join();
        xcb_disconnect(connection_);
    }

    bool IsForeign() override {
        const xcb_window_t owner = Owner();
        return owner != XCB_NONE && owner != window_;
    }

    std::vector<UINT> GetForeignFormats() override {
        std::string bytes;
        std::vector<UINT> formats;
        if (!Fetch(targets_, bytes)) return formats;
        std::vector<xcb_atom_t> atoms(bytes.size() / sizeof(xcb_atom_t));
        std::copy_n(bytes.data(), atoms.size() * sizeof(xcb_atom_t), reinterpret_cast<char*>(atoms.data()));
        for (xcb_atom_t atom : atoms) {
            const UINT format = FormatOf(atom);
            if (format && std::find(formats.begin(), formats.end(), format) == formats.end())
                formats.push_back(format);
        }
        return formats;
    }

    bool ReadForeign(UINT format, std::string& bytes) override {
        if (format != CF_TEXT) return Fetch(TargetOf(format), bytes);
        if (!Fetch(utf8_, bytes)) {
            std::string latin;
            if (!Fetch(XCB_ATOM_STRING, latin)) return false;
            bytes.clear();
            for (const unsigned char c : latin)
                AppendCharacter(bytes, c);
        }
        bytes += '\0';
        return true;
    }

    void Claim() override {
        std::unique_lock guard(lock_);
        claimed_ = false;
        // The change of a property tells the server's time, which the claim must carry.
        xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, window_, clockTick_, XCB_ATOM_INTEGER, 32, 0,
                            nullptr);
        if (xcb_flush(connection_) <= 0) return; // the server is gone
        changed_.wait_for(guard, patience, [this] { return claimed_; });
    }

private:
    struct Transfer { // to another program, in pieces
        xcb_window_t to;
        xcb_atom_t property, type;
        std::string bytes;
        size_t sent = 0;
        std::chrono::steady_clock::time_point last = std::chrono::steady_clock::now();
    };

    xcb_intern_atom_cookie_t AskForAtom(const std::string& name) {
        return xcb_intern_atom(connection_, false, static_cast<uint16_t>(name.size()), name.data());
    }
    xcb_atom_t TakeAtom(xcb_intern_atom_cookie_t asked) {
        const auto reply = Own(xcb_intern_atom_reply(connection_, asked, nullptr));
        return reply ? reply->atom : xcb_atom_t{};
    }

    xcb_window_t Owner() const {
        const auto reply = Own(xcb_get_selection_owner_reply(
            connection_, xcb_get_selection_owner(connection_, clipboard_), nullptr));
        return reply ? reply->owner : xcb_window_t{XCB_NONE};
    }

    bool IsText(xcb_atom_t target) const {
        return target == utf8_ || target == utf8Mime_ || target == text_ || target == XCB_ATOM_STRING;
    }

    // 0 for targets that are no content.
    UINT FormatOf(xcb_atom_t target) {
        if (IsText(target)) return CF_TEXT;
        const auto reply =
            Own(xcb_get_atom_name_reply(connection_, xcb_get_atom_name(connection_, target), nullptr));
        if (!reply) return 0;
        const std::string name(xcb_get_atom_name_name(reply.get()),
                               xcb_get_atom_name_name_length(reply.get()));
        for (const char* other : {"TARGETS", "TIMESTAMP", "MULTIPLE", "SAVE_TARGETS", "DELETE"})
            if (name == other) return 0;
        return RegisterClipboardFormatA(name.c_str());
    }

    xcb_atom_t TargetOf(UINT format) {
        char name[256];
        if (!GetClipboardFormatNameA(format, name, sizeof name)) return XCB_ATOM_NONE;
        return TakeAtom(AskForAtom(name));
    }

    // ---- reading

    bool Fetch(xcb_atom_t target, std::string& bytes) {
        if (target == XCB_ATOM_NONE) return false;
        const xcb_window_t asked = Owner();
        std::unique_lock guard(lock_);
        if (asked == muteOwner_ && std::chrono::steady_clock::now() < muteUntil_) return false;
        request = {};
        request.target = target;
        request.pending = true;
        xcb_delete_property(connection_, window_, arrival_);
        xcb_convert_selection(connection_, window_, clipboard_, target, arrival_, XCB_CURRENT_TIME);
        xcb_flush(connection_);
        for (int seen = -1; request.pending && seen != request.progress;) {
            seen = request.progress;
            changed_.wait_for(guard, patience, [&] { return !request.pending || seen != request.progress; });
        }
        if (std::exchange(request.pending, false)) {
            muteOwner_ = asked;
            muteUntil_ = std::chrono::steady_clock::now() + grudge;
        }
        bytes = std::move(request.bytes);
        return request.complete;
    }

    void EndRequest(bool complete) {
        request.pending = false;
        request.complete = complete;
        changed_.notify_all();
    }

    // Takes what has arrived in the property and removes it.
    std::string TakeArrival(xcb_atom_t& type) {
        std::string bytes;
        type = XCB_ATOM_NONE;
        for (uint32_t rest = 1; rest > 0;) {
            const auto part = Own(xcb_get_property_reply(
                connection_,
                xcb_get_property(connection_, false, window_, arrival_, XCB_GET_PROPERTY_TYPE_ANY,
                                 static_cast<uint32_t>(bytes.size() / 4), pieceBytes),
                nullptr));
            if (!part) break;
            type = part->type;
            bytes.append(static_cast<const char*>(xcb_get_property_value(part.get())),
                         static_cast<size_t>(xcb_get_property_value_length(part.get())));
            rest = part->bytes_after;
        }
        xcb_delete_property(connection_, window_, arrival_);
        xcb_flush(connection_);
        return bytes;
    }

    void OnSelectionNotify(const xcb_selection_notify_event_t& event) {
        std::lock_guard guard(lock_);
        if (!request.pending || event.target != request.target) return;
        if (event.property == XCB_ATOM_NONE) return EndRequest(false);
        xcb_atom_t type;
        std::string bytes = TakeArrival(type);
        ++request.progress;
        changed_.notify_all();
        if (type == incremental_) {
            request.inPieces = true;
        } else {
            request.bytes = std::move(bytes);
            EndRequest(type != XCB_ATOM_NONE);
        }
    }

    void OnPropertyNotify(const xcb_property_notify_event_t& event) {
        if (event.window != window_) {
            if (event.state == XCB_PROPERTY_DELETE) SendNextPiece(event.window, event.atom);
            return;
        }
        std::lock_guard guard(lock_);
        if (event.state != XCB_PROPERTY_NEW_VALUE) return;
        if (event.atom == clockTick_) {
            claimTime_ = event.time;
            xcb_set_selection_owner(connection_, window_, clipboard_, event.time);
            xcb_flush(connection_);
            claimed_ = true;
            changed_.notify_all();
        } else if (event.atom == arrival_ && request.pending && request.inPieces) {
            xcb_atom_t type;
            const std::string piece = TakeArrival(type);
            request.bytes += piece;
            ++request.progress;
            changed_.notify_all();
            if (piece.empty()) EndRequest(true);
        }
    }

    // ---- serving

    void Put(xcb_window_t to, xcb_atom_t property, xcb_atom_t type, uint8_t format, const void* data,
             size_t count) {
        xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, to, property, type, format,
                            static_cast<uint32_t>(count), data);
    }

    void OnSelectionRequest(const xcb_selection_request_event_t& event) {
        const xcb_atom_t property = event.property != XCB_ATOM_NONE ? event.property : event.target;
        xcb_selection_notify_event_t answer{};
        answer.response_type = XCB_SELECTION_NOTIFY;
        answer.time = event.time;
        answer.requestor = event.requestor;
        answer.selection = event.selection;
        answer.target = event.target;
        answer.property =
            Serve(event.requestor, event.target, property) ? property : xcb_atom_t{XCB_ATOM_NONE};
        xcb_send_event(connection_, false, event.requestor, 0, reinterpret_cast<const char*>(&answer));
        xcb_flush(connection_);
    }

    bool Serve(xcb_window_t to, xcb_atom_t target, xcb_atom_t property) {
        if (target == targets_) {
            std::vector<xcb_atom_t> atoms{targets_, timestamp_};
            for (UINT format : GetOwnClipboardFormats()) {
                if (format == CF_TEXT)
                    atoms.insert(atoms.end(), {utf8_, utf8Mime_, text_});
                else if (const xcb_atom_t atom = TargetOf(format))
                    atoms.push_back(atom);
            }
            Put(to, property, XCB_ATOM_ATOM, 32, atoms.data(), atoms.size());
            return true;
        }
        if (target == timestamp_) {
            std::lock_guard guard(lock_);
            Put(to, property, XCB_ATOM_INTEGER, 32, &claimTime_, 1);
            return true;
        }
        std::string bytes;
        const UINT format = FormatOf(target);
        if (!format || target == XCB_ATOM_STRING || !ReadOwnClipboard(format, bytes)) return false;
        if (format == CF_TEXT) {
            bytes.resize(std::min(bytes.find('\0'), bytes.size()));
            std::erase(bytes, '\r');
        }
        const xcb_atom_t type = target == text_ ? utf8_ : target;
        if (bytes.size() <= pieceBytes) {
            Put(to, property, type, 8, bytes.data(), bytes.size());
            return true;
        }
        const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE, size = static_cast<uint32_t>(bytes.size());
        xcb_change_window_attributes(connection_, to, XCB_CW_EVENT_MASK, &events);
        Put(to, property, incremental_, 32, &size, 1);
        // Whoever stopped asking long ago won't ask again.
        std::erase_if(transfers_, [](const Transfer& transfer) {
            return std::chrono::steady_clock::now() - transfer.last > 60s;
        });
        transfers_.push_back({to, property, type, std::move(bytes)});
        return true;
    }

    // The other program took a piece and removed the property; an empty one ends it.
    void SendNextPiece(xcb_window_t to, xcb_atom_t property) {
        const auto transfer = std::find_if(transfers_.begin(), transfers_.end(), [&](const Transfer& t) {
            return t.to == to && t.property == property;
        });
        if (transfer == transfers_.end()) return;
        const size_t size = std::min(pieceBytes, transfer->bytes.size() - transfer->sent);
        Put(to, property, transfer->type, 8, transfer->bytes.data() + transfer->sent, size);
        transfer->sent += size;
        transfer->last = std::chrono::steady_clock::now();
        if (size == 0) transfers_.erase(transfer);
        xcb_flush(connection_);
    }

    void Run() {
        while (const auto event = Own(xcb_wait_for_event(connection_))) {
            switch (event->response_type & 0x7F) {
            case XCB_SELECTION_NOTIFY:
                OnSelectionNotify(reinterpret_cast<const xcb_selection_notify_event_t&>(*event));
                break;
            case XCB_PROPERTY_NOTIFY:
                OnPropertyNotify(reinterpret_cast<const xcb_property_notify_event_t&>(*event));
                break;
            case XCB_SELECTION_REQUEST:
                OnSelectionRequest(reinterpret_cast<const xcb_selection_request_event_t&>(*event));
                break;
            case XCB_CLIENT_MESSAGE:
                if (reinterpret_cast<const xcb_client_message_event_t&>(*event).type == stop_) return;
                break;
            }
        }
    }

    xcb_connection_t* const connection_;
    xcb_window_t window_;
    xcb_atom_t clipboard_, targets_, timestamp_, incremental_, utf8_, utf8Mime_, text_, arrival_, clockTick_,
        stop_;

    std::mutex lock_; // of all that follows, but for the transfers: they are the worker's
    std::condition_variable changed_;
    struct Request {
        xcb_atom_t target = XCB_ATOM_NONE;
        bool pending = false;
        bool inPieces = false;
        bool complete = false;
        int progress = 0;
        std::string bytes;
    } request;
    xcb_window_t muteOwner_ = XCB_NONE;
    std::chrono::steady_clock::time_point muteUntil_;
    bool claimed_ = false;
    xcb_timestamp_t claimTime_ = XCB_CURRENT_TIME;
    std::list<Transfer> transfers_;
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
