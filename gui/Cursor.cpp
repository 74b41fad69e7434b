#include "gui/Cursor.h"

#include "foundation/system/Folders.h"
#include "platform/drawing/Gdi.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"

#include <array>
#include <cstdint>
#include <iterator>
#include <string>
#include <vector>

namespace Ardel::GUI {

namespace {

// '#' black, 'o' white; the rows around are empty.
constexpr int HandTop = 7;
constexpr const char* OpenHand[] = {"..............##................", "..........##.#oo###.............",
                                    ".........#oo##oo#oo#............", ".........#oo##oo#oo#.#..........",
                                    "..........#oo#oo#oo##o#.........", "..........#oo#oo#oo#oo#.........",
                                    "........##.#ooooooo#oo#.........", ".......#oo##oooooooooo#.........",
                                    ".......#ooo#ooooooooo#..........", "........#oooooooooooo#..........",
                                    ".........#ooooooooooo#..........", ".........#oooooooooo#...........",
                                    "..........#ooooooooo#...........", "...........#ooooooo#............",
                                    "............#oooooo#............", "............#oooooo#............"};

// A cursor file: directory, header, palette, colours, then the mask of what shows through.
std::vector<uint8_t> MakeOpenHandFile() {
    std::vector<uint8_t> file;
    const auto put = [&](uint32_t value, int bytes) {
        for (; bytes > 0; --bytes, value >>= 8)
            file.push_back(static_cast<uint8_t>(value));
    };
    constexpr int side = 32, maskBytes = side * side / 8, headerBytes = 40, paletteBytes = 8;
    constexpr int directoryBytes = 22, hotSpot = 15;
    put(0, 2), put(2, 2), put(1, 2);
    put(side, 1), put(side, 1), put(0, 2), put(hotSpot, 2), put(hotSpot, 2);
    put(headerBytes + paletteBytes + 2 * maskBytes, 4), put(directoryBytes, 4);
    put(headerBytes, 4), put(side, 4), put(2 * side, 4), put(1, 2), put(1, 2);
    put(0, 4), put(2 * maskBytes, 4), put(0, 4), put(0, 4), put(0, 4), put(0, 4);
    put(0, 4), put(0xFFFFFF, 4);
    for (const char wanted : {'o', '.'}) {
        for (int y = side - 1; y >= 0; --y) {
            const int row = y - HandTop;
            const bool drawn = row >= 0 && row < static_cast<int>(std::size(OpenHand));
            for (int x = 0; x < side; x += 8) {
                uint8_t bits = 0;
                for (int bit = 0; bit < 8; ++bit)
                    bits =
                        static_cast<uint8_t>(bits << 1 | ((drawn ? OpenHand[row][x + bit] : '.') == wanted));
                file.push_back(bits);
            }
        }
    }
    return file;
}

// One for the whole process, since deleting the last copy really ends it.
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
    const auto file = MakeOpenHandFile();
    return LoadCursorFromMemory(file.data(), file.size());
}

HCURSOR GetStandardCursor(int id) {
    static constexpr int names[] = {32512, 32649, 32515, 32514, 32516, 32646, 32644,
                                    32645, 32642, 32643, 32648, 32650, 32513};
    if (id == OpenHandCursor) return GetOpenHand().GetHandle();
    if (id < 0 || id >= static_cast<int>(std::size(names))) return nullptr;
    return LoadCursorA(nullptr, MAKEINTRESOURCEA(names[id]));
}

std::unique_ptr<ICursor> CreateSystemCursor(int id) {
    const HCURSOR handle = GetStandardCursor(id);
    if (!handle) return nullptr;
    return id == OpenHandCursor ? GetOpenHand().Clone() : std::make_unique<CCursor>(handle);
}

std::unique_ptr<ICursor> CreateCursorFromFile(const char* path) {
    if (!path) return nullptr;
    const HANDLE handle = LoadImageA(nullptr, System::FindPath(path).GetString(), IMAGE_CURSOR, 0, 0,
                                     LR_LOADFROMFILE | LR_DEFAULTSIZE);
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
