/*
 * Checks copying and pasting of objects through the real system clipboard, so the tests depend on
 * no other program using it meanwhile. An object is stored as XML text under a format name built
 * from a category and a type, and lookups go by these names. Copy supports pasting into an
 * existing object, while CopyTyped also lets the clipboard create the object through the factory
 * registered below. The fixture empties the clipboard before each test, and the last test deals
 * with who has it open.
 */
#include "foundation/serialization/ObjectClipboard.h"

#include "foundation/runtime/ObjectFactory.h"
#include "foundation/system/Thread.h"
#include "platform/Clipboard.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Ardel::Serialization;
using Ardel::System::CClipboard;

namespace {

// The interface and the class have separate ids, because objects are stored under one and may be
// requested by the other.
struct ISound : virtual ISerializable, virtual ITypeSerializable {
    static constexpr const char* InterfaceId = "{1F3D4F5A-0001-4C6B-9D2E-000000000001}";
};

class CSound final : public ISound {
public:
    static constexpr const char* TypeId = "{1F3D4F5A-0001-4C6B-9D2E-000000000002}";
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(IWriteDataStream& writer) const override { return writer.WriteInt("level", level); }
    bool DeSerializeFrom(const IReadDataStream& reader) override { return reader.ReadInt("level", level); }
    int32_t level = 0;
};

} // namespace

// Lets the clipboard create a CSound when an ISound is requested. An explicit instantiation can't
// stand in the unnamed namespace, which is therefore closed and opened again around it.
template struct Ardel::Runtime::TStaticFactory<CSound, ISound>;

namespace {

class ObjectClipboard : public testing::Test {
protected:
    ObjectClipboard() { clipboard.Clear(); }
    std::string GetText(const char* format) {
        // The iterator isn't used for iterating. It keeps the clipboard open until the text has
        // been copied into the string.
        const auto open = system.CreateFormatsIterator();
        const auto data = system.GetData(format);
        return data ? std::string(static_cast<const char*>(data->GetData()), data->GetSize()) : "none";
    }
    // Returns the level of the pasted object, or -1 if pasting fails, a level that no test copies.
    int Paste(const char* interfaceId, const char* category) {
        CSound pasted;
        return clipboard.Paste(pasted, interfaceId, category) ? pasted.level : -1;
    }

    CClipboard& system = CClipboard::GetInstance();
    CObjectClipboard clipboard{&system};
    CSound sound;
};

} // namespace

TEST_F(ObjectClipboard, CopiesUnderCategoryAndType) {
    EXPECT_FALSE(clipboard.IsAvailable(nullptr, nullptr));
    sound.level = 7;
    EXPECT_TRUE(clipboard.Copy(sound, "Preset_1", "Chorus"));
    const std::string text = GetText("_QuillonAudio_-[Chorus]-Preset_1");
    EXPECT_NE(text.find("<ClipboardData><Data level=\"7\""), text.npos) << text;
    // The first zero is also the last character, so the stored size includes the terminating zero
    // and nothing follows it.
    EXPECT_EQ(text.find('\0'), text.size() - 1);

    // Null matches any type or category. An empty category doesn't, and neither does the beginning
    // of one.
    EXPECT_TRUE(clipboard.IsAvailable(nullptr, nullptr));
    EXPECT_TRUE(clipboard.IsAvailable("Preset_1", "Chorus"));
    EXPECT_FALSE(clipboard.IsAvailable("Preset_2", "Chorus"));
    EXPECT_FALSE(clipboard.IsAvailable("Preset_1", "Chor"));
    EXPECT_FALSE(clipboard.IsAvailable("Preset_1", ""));

    sound.level = 8;
    EXPECT_TRUE(clipboard.Copy(sound, "Preset_2", "Chorus")); // doesn't replace the first object
    EXPECT_EQ(Paste("Preset_2", "Chorus"), 8);
    // Without a type, the object that was copied first is pasted: Preset_1 with level 7, not
    // Preset_2 with 8.
    EXPECT_EQ(Paste(nullptr, "Chorus"), 7);
    EXPECT_EQ(Paste("Preset_3", "Chorus"), -1);
    EXPECT_TRUE(clipboard.Copy(sound, "Preset_1", "Flanger"));
    EXPECT_EQ(Paste(nullptr, "Flanger"), 8);
    // An object stored by Copy can be pasted, but not created.
    EXPECT_FALSE(clipboard.CanCreate("Preset_1", "Chorus"));
    EXPECT_EQ(clipboard.CreateFromClipboard("Preset_1", "Chorus"), nullptr);
}

TEST_F(ObjectClipboard, CreatesTypedObjects) {
    // With null, the class id becomes part of the format name, otherwise the given interface id
    // does. The object must be found by its interface in both cases.
    for (const char* formatType : {static_cast<const char*>(nullptr), ISound::InterfaceId}) {
        clipboard.Clear();
        EXPECT_TRUE(clipboard.CopyTyped(sound, sound, formatType, "c"));
        EXPECT_TRUE(system.IsFormatAvailable(
            (std::string("_QuillonAudio_-[c]-") + (formatType ? formatType : CSound::TypeId)).c_str()));
        EXPECT_TRUE(clipboard.IsAvailable(ISound::InterfaceId, "c"));
        EXPECT_TRUE(clipboard.CanCreate(ISound::InterfaceId, "c"));
        EXPECT_FALSE(clipboard.CanCreate(nullptr, "c"));
        // The pointer comes without a usable type, so the cast is right only for the interface
        // whose id was passed. The caller owns the object.
        const std::unique_ptr<ISound> created(
            static_cast<ISound*>(clipboard.CreateFromClipboard(ISound::InterfaceId, "c")));
        ASSERT_TRUE(created);
        EXPECT_STREQ(created->GetTypeId(), CSound::TypeId);
    }
}

TEST_F(ObjectClipboard, DoesNotReadBeyondTheEndOfForeignData) {
    const std::string whole = "<ClipboardData><Data level=\"5\"/></ClipboardData>";
    const auto put = [&](const std::string& text) {
        clipboard.Clear();
        EXPECT_TRUE(system.SetData(text.data(), static_cast<int>(text.size()), "_QuillonAudio_-[c]-t"));
    };
    // The text has no terminating zero here, so its end follows from the size of the data alone.
    put(whole);
    EXPECT_EQ(Paste("t", "c"), 5);
    // A zero ends the text early, and what follows it is ignored.
    put(whole + '\0' + "<rest");
    EXPECT_EQ(Paste("t", "c"), 5);
    // The cut falls into the closing tag, 8 of its 16 characters remain. The level is complete,
    // but the document isn't, so nothing is pasted.
    put(whole.substr(0, 40));
    EXPECT_EQ(Paste("t", "c"), -1);
    put(std::string(1, '\0'));
    EXPECT_EQ(Paste("t", "c"), -1);
}

TEST_F(ObjectClipboard, StaysOpenWhileAFormatsIteratorExists) {
    // Tries to open the clipboard from another thread, since the question is whether others can
    // get it, and closes it again at once. The result is read after the join, when the thread has
    // finished writing it.
    const auto isFree = [] {
        bool free = false;
        std::thread([&] { free = OpenClipboard(nullptr) && CloseClipboard(); }).join();
        return free;
    };
    clipboard.Copy(sound, "t", "c");
    {
        const auto formats = system.CreateFormatsIterator();
        // A new iterator stands at the end until First is called.
        EXPECT_TRUE(formats->IsDone());
        EXPECT_TRUE(clipboard.IsAvailable("t", "c"));
        EXPECT_FALSE(isFree());
        formats->First();
        EXPECT_STREQ(formats->GetCurrent(), "_QuillonAudio_-[c]-t");
        formats->Next();
        EXPECT_TRUE(formats->IsDone());
    }
    EXPECT_TRUE(isFree());

    // While another thread has the clipboard open, all calls fail. Afterwards they work again.
    Ardel::System::CEvent opened(false), done(false);
    std::thread other([&] {
        OpenClipboard(nullptr);
        opened.Set();
        done.Wait(-1);
        CloseClipboard();
    });
    // The calls below must not start before the other thread has opened the clipboard. They use
    // EXPECT rather than ASSERT, because leaving early would skip the join, and destroying a
    // running thread object ends the program.
    opened.Wait(-1);
    EXPECT_FALSE(clipboard.Copy(sound, "u", "c"));
    EXPECT_FALSE(clipboard.Clear());
    EXPECT_FALSE(clipboard.IsAvailable("t", "c"));
    done.Set();
    other.join();
    // The failed Clear has left the old object in place, and the failed Copy has added nothing.
    EXPECT_TRUE(clipboard.IsAvailable("t", "c"));
    EXPECT_FALSE(clipboard.IsAvailable("u", "c"));
}
