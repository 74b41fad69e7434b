#include "gui/Cursor.h"

#include "foundation/system/Folders.h"
#include "platform/drawing/Gdi.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"

#include <array>
#include <cstdint>
#include <iterator>

namespace Ardel::GUI {

namespace {

// '#' is black, 'o' is white. The rows above and below are transparent.
constexpr int HandTop = 7;
constexpr const char* OpenHand[] = {"..............##................", "..........##.#oo###.............",
                                    ".........#oo##oo#oo#............", ".........#oo##oo#oo#.#..........",
                                    "..........#oo#oo#oo##o#.........", "..........#oo#oo#oo#oo#.........",
                                    "........##.#ooooooo#oo#.........", ".......#oo##oooooooooo#.........",
                                    ".......#ooo#ooooooooo#..........", "........#oooooooooooo#..........",
                                    ".........#ooooooooooo#..........", ".........#oooooooooo#...........",
                                    "..........#ooooooooo#...........", "...........#ooooooo#............",
                                    "............#oooooo#............", "............#oooooo#............"};

// Static, so that the handle remains valid, like those of the system's cursors. Otherwise, it would be
// destroyed together with the last CCursor that shares it.
const CCursor& GetOpenHand() {
    static const CCursor hand(LoadBuiltInCursor(OpenHandCursor));
    return hand;
}

} // namespace

HCURSOR CCursor::SetHandle(HCURSOR handle) {
    handle_.reset(handle, [](HCURSOR cursor) {
        if (cursor) DeleteObject(cursor);
    });
    return handle;
}

HCURSOR LoadBuiltInCursor(int id) {
    if (id != OpenHandCursor) return nullptr;
    constexpr int side = 32, hotSpot = 15;
    constexpr uint32_t black = 0xFF000000, white = 0xFFFFFFFF, transparent = 0;
    std::array<uint32_t, side * side> pixels{};
    auto pixel = pixels.begin() + HandTop * side;
    for (const char* row : OpenHand)
        for (int x = 0; x < side; ++x)
            *pixel++ = row[x] == '#' ? black : row[x] == 'o' ? white : transparent;
    return CreateCursorFromPixels({side, side}, {hotSpot, hotSpot}, pixels.data());
}

HCURSOR GetStandardCursor(int id) {
    const char* const names[] = {IDC_ARROW,   IDC_HAND,        IDC_CROSS,  IDC_WAIT,     IDC_UPARROW,
                                 IDC_SIZEALL, IDC_SIZEWE,      IDC_SIZENS, IDC_SIZENWSE, IDC_SIZENESW,
                                 IDC_NO,      IDC_APPSTARTING, IDC_IBEAM};
    if (id == OpenHandCursor) return GetOpenHand().GetHandle();
    if (id < 0 || id >= static_cast<int>(std::size(names))) return nullptr;
    return LoadCursorA(nullptr, names[id]);
}

std::unique_ptr<ICursor> CreateSystemCursor(int id) {
    const HCURSOR handle = GetStandardCursor(id);
    if (!handle) return nullptr;
    return id == OpenHandCursor ? GetOpenHand().Clone() : std::make_unique<CCursor>(handle);
}

std::unique_ptr<ICursor> CreateCursorFromFile(const char* path) {
    if (!path) return nullptr;
    const HANDLE handle = LoadImageA(nullptr, System::FindPathIgnoringCase(path).GetString(), IMAGE_CURSOR, 0,
                                     0, LR_LOADFROMFILE | LR_DEFAULTSIZE);
    return handle ? std::make_unique<CCursor>(static_cast<HCURSOR>(handle)) : nullptr;
}

void SetCursorHandle(HCURSOR handle) {
    if (GetCursorHandle() != handle) SetCursor(handle);
}

HCURSOR GetCursorHandle() { return GetCursor(); }

CTemporaryCursor::CTemporaryCursor(EStandardCursor id)
    : before_(GetCursorHandle()), shown_(CreateSystemCursor(id)) {
    if (shown_) SetCursorHandle(shown_->GetHandle());
}

Core::C2DPoint GetCursorScreenPosition() {
    POINT point{};
    GetCursorPos(&point);
    return {point.x, point.y};
}

} // namespace Ardel::GUI
