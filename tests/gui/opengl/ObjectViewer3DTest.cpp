/*
 * Shows simple 3D objects in a viewer on the headless display and checks pixels, change events,
 * mouse gestures and the lifetime of the OpenGL context. The fixture creates a viewer of 200 by
 * 200 pixels around a composite object, to which the tests add their own objects. Changes and
 * input take effect when pending events are processed, which GetPixel does before it reads the
 * screen. Two small classes use the context directly, to follow its lifetime and to make it
 * current outside painting.
 */
#include "gui/opengl/ObjectViewer3D.h"

#include "platform/window/Input.h"
#include "tests/gui/widget/HostWindow.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::GUI::OpenGL {
namespace {

using namespace platform::headless;

// Draws a small square around its own position.
class CSquare : public C3DObjectBase {
public:
    explicit CSquare(float red) : red_(red) {}

private:
    void DrawContent() override {
        // With red = 1 the square is yellow, 0xFFFF00, and with red = 0 it is green, 0x00FF00. The
        // tests tell the squares apart by this.
        glColor4f(red_, 1, 0, GetOpacity());
        glRectf(-0.2f, -0.2f, 0.2f, 0.2f);
    }
    float red_;
};

struct CCounter : Core::ICommand {
    void Execute() override { ++count; }
    int count = 0;
};

// The viewer owns the composite object. The root pointer only refers to it and is invalid after
// viewer.reset(), but not after Destroy.
class ObjectViewer3D : public testing::Test {
protected:
    ObjectViewer3D() {
        auto composite = std::make_unique<C3DCompositeObject>();
        root = composite.get();
        viewer = std::make_unique<CGUI3DObjectViewer>(std::move(composite));
        // Puts the scene 2 units in front of the eye. About 1.66 units fit into the height of the
        // view there, so one unit is about 121 pixels and a square reaches 24 pixels from its
        // centre.
        viewer->SetInitialTranslation(ZAxis, -2);
        viewer->ResetView();
        viewer->SetSize({200, 200});
        EXPECT_TRUE(viewer->Create(&host.widget));
    }
    uint32_t GetPixel(int x, int y) {
        RunUntilIdle();
        return Screenshot().At(x, y);
    }

    // Declared before the viewer, so the viewer is destroyed while its parent widget still exists.
    CHostWindow host;
    std::unique_ptr<CGUI3DObjectViewer> viewer;
    C3DCompositeObject* root;
};

// All views and buffers share a limited amount of memory for pictures. In this test, others use all of it.
TEST_F(ObjectViewer3D, StaysBlackIfPictureMemoryIsUsedUp) {
    constexpr size_t all = size_t{448} << 20;
    root->AddChild(std::make_unique<CSquare>(1.0f));
    EXPECT_EQ(GetPixel(100, 100), 0xFFFF00u);
    // Gives back the viewer's own share, without which the others couldn't reserve everything.
    viewer->Destroy();
    Graphics::CPictureShare others;
    ASSERT_TRUE(others.Reserve(all));
    // Creating the viewer succeeds even without picture memory. It just stays black.
    EXPECT_TRUE(viewer->Create(&host.widget));
    EXPECT_EQ(GetPixel(100, 100), 0u);
    others.Release();
    // Calling Create again is enough to get a picture once memory is free. No Destroy is needed
    // before it.
    EXPECT_TRUE(viewer->Create(&host.widget));
    EXPECT_EQ(GetPixel(100, 100), 0xFFFF00u);
}

TEST_F(ObjectViewer3D, ShowsChangesOfItsObjects) {
    EXPECT_STRNE(viewer->GetVersion(), "");
    EXPECT_EQ(GetPixel(100, 100), 0u);
    auto yellow = std::make_unique<CSquare>(1.0f);
    CSquare& square = *yellow;
    root->AddChild(std::move(yellow));
    EXPECT_EQ(GetPixel(100, 100), 0xFFFF00);
    EXPECT_EQ(GetPixel(150, 100), 0u);
    // Moves the square by about 48 pixels. It then covers roughly x = 124 to 172, which includes
    // 150 but no longer 100.
    square.SetPosition(0.4f, 0, 0);
    EXPECT_EQ(GetPixel(100, 100), 0u);
    EXPECT_EQ(GetPixel(150, 100), 0xFFFF00);

    auto inside = std::make_unique<CSquare>(0.0f);
    // Relative to its parent at 0.4, this ends up at 0, in the middle of the view.
    inside->SetPosition(-0.4f, 0, 0);
    square.AddChild(std::move(inside));
    EXPECT_EQ(GetPixel(100, 100), 0x00FF00) << "positions are relative to the parent";
    // The pixel belongs to the child, so this shows that hiding an object hides its children too.
    square.SetVisible(false);
    EXPECT_EQ(GetPixel(100, 100), 0u);
    square.SetVisible(true);
    viewer->SetScale(XAxis, 2);
    // The green square now reaches 48 pixels to the right instead of 24. At x = 135 it is visible
    // only because of the scale.
    EXPECT_EQ(GetPixel(135, 100), 0x00FF00);

    // Objects and view settings belong to the viewer, not to its window, so they are still there
    // in the new one.
    viewer->Destroy();
    ASSERT_TRUE(viewer->Create(&host.widget));
    EXPECT_EQ(GetPixel(100, 100), 0x00FF00);
}

// Remembers the OpenGL context in which it was drawn, and can tell whether that context still exists.
class CContextSpy : public C3DObjectBase {
public:
    // Asks for some attribute of the context and ignores its value. The query fails if the context
    // no longer exists.
    static bool IsContextAlive() {
        constexpr int configNumber = 0x3028;
        int number = 0;
        return Get<unsigned(void*, void*, int, int*)>("eglQueryContext")(display, context, configNumber,
                                                                         &number) != 0;
    }

private:
    template <class Function>
    static Function* Get(const char* name) {
        return reinterpret_cast<Function*>(wglGetProcAddress(name));
    }
    // The context is current while objects are drawn, so this is the place to find out which one
    // it is.
    void DrawContent() override {
        display = Get<void*()>("eglGetCurrentDisplay")();
        context = Get<void*()>("eglGetCurrentContext")();
    }
    // Static, because the object is deleted together with the viewer, and the handles are needed
    // after that.
    static inline void* display = nullptr;
    static inline void* context = nullptr;
};

TEST_F(ObjectViewer3D, DeletesItsContext) {
    root->AddChild(std::make_unique<CContextSpy>());
    // Lets the spy be drawn once. Until then, its handles are null.
    RunUntilIdle();
    EXPECT_TRUE(CContextSpy::IsContextAlive());
    viewer.reset();
    EXPECT_FALSE(CContextSpy::IsContextAlive());
}

// Fills itself with a colour that has been set outside of painting.
class CFilled : public COpenGLWidgetBase {
public:
    // Calls of MakeCurrent can be nested, and each needs its own ReleaseCurrent. After two calls
    // and one release, the context is still current, so the clear colour reaches it. The second
    // release leaves no current context, and OpenGL returns null for the version.
    void SetBlue(float blue) {
        EXPECT_TRUE(MakeCurrent());
        EXPECT_TRUE(MakeCurrent());
        ReleaseCurrent();
        glClearColor(0, 1, blue, 1);
        ReleaseCurrent();
        EXPECT_EQ(glGetString(GL_VERSION), nullptr) << "no context is current";
    }

private:
    void ResizeGL() override {}
    void RenderGL() override {
        // A nested pair during painting must leave the context current, otherwise the following
        // call would clear nothing.
        MakeCurrent();
        ReleaseCurrent();
        glClear(GL_COLOR_BUFFER_BIT);
    }
};

TEST_F(ObjectViewer3D, ContextCanBeUsedOutsidePainting) {
    // Removes the viewer so that only the new widget is shown.
    viewer.reset();
    CFilled view;
    view.SetSize({50, 50});
    ASSERT_TRUE(view.Create(&host.widget));
    view.SetBlue(1);
    EXPECT_EQ(GetPixel(20, 20), 0x00FFFFu);
    // The colour is part of the context's state and causes no painting by itself, hence the
    // Invalidate below.
    view.SetBlue(0);
    view.Invalidate();
    EXPECT_EQ(GetPixel(20, 20), 0x00FF00u);
}

TEST_F(ObjectViewer3D, NotifiesOfVisibleChangesOnly) {
    auto owned = std::make_unique<CSquare>(1.0f);
    CSquare& square = *owned;
    root->AddChild(std::move(owned));
    CCounter changes;
    root->GetChangedEvent().AddListener(changes);
    // Returns the number of events since the last call and starts again from zero.
    const auto count = [&changes] { return std::exchange(changes.count, 0); };
    square.SetVisible(false);
    EXPECT_EQ(count(), 1);
    square.SetOpacity(0.5f);
    square.SetPosition(1, 2, 3);
    EXPECT_EQ(count(), 0);
    // Showing the square counts once. The opacity is already 0.5, so setting it again adds
    // nothing.
    square.SetVisible(true);
    square.SetOpacity(0.5f);
    EXPECT_EQ(count(), 1);
    // Unlike the opacity, a position is reported even if it is the one that the square already
    // has.
    square.SetPosition(1, 2, 3);
    EXPECT_EQ(count(), 1);
    root->SetVisible(false);
    // Discards the event of hiding the root, so that the next check sees only the opacity.
    count();
    square.SetOpacity(1);
    EXPECT_EQ(count(), 0);
    // Adding a child is reported even though the root is hidden and the child is empty.
    root->AddChild(std::make_unique<C3DCompositeObject>());
    EXPECT_EQ(count(), 1);
}

TEST_F(ObjectViewer3D, FollowsTheMouse) {
    CCounter begins, ends, moves, turns;
    viewer->GetCapture().GetBeginCaptureEvent().AddListener(begins);
    viewer->GetCapture().GetEndCaptureEvent().AddListener(ends);
    viewer->GetTranslationChangedEvent(ZAxis).AddListener(moves);
    viewer->GetRotationChangedEvent(YAxis).AddListener(turns);
    Click(100, 100);
    RunUntilIdle();
    EXPECT_EQ(begins.count, 1);
    EXPECT_EQ(ends.count, 1);

    const auto turnWheel = [&](int notches) {
        TurnWheel(notches);
        RunUntilIdle();
        return viewer->GetTranslation(ZAxis);
    };
    // One notch moves the scene by 0.3, from -2 to -2.3. With the shift key it is a tenth of that.
    EXPECT_FLOAT_EQ(turnWheel(1), -2.3f);
    PressKey(VK_SHIFT);
    EXPECT_FLOAT_EQ(turnWheel(1), -2.33f);
    ReleaseKey(VK_SHIFT);
    // Fifty notches would lead to about -17, but the distance ends at -10. Turning further there
    // changes nothing and so reports nothing.
    EXPECT_EQ(turnWheel(50), -10);
    moves.count = 0;
    EXPECT_EQ(turnWheel(1), -10);
    EXPECT_EQ(moves.count, 0);
    EXPECT_EQ(begins.count, ends.count);

    begins.count = ends.count = 0;
    PressButton();
    MoveMouse(130, 100);
    MoveMouse(140, 100);
    RunUntilIdle();
    // Each of the two moves is reported separately.
    EXPECT_EQ(turns.count, 2);
    EXPECT_NE(viewer->GetRotation(YAxis), 0);
    // Pressing the right button as well resets the view. From then on, the drag moves the scene instead of
    // rotating it, still within the same gesture.
    PressButton(Button::Right);
    // The viewer itself moves by 5 pixels during the drag. This must not be mistaken for a
    // movement of the mouse.
    viewer->SetPosition({5, 5});
    MoveMouse(150, 90);
    RunUntilIdle();
    EXPECT_EQ(viewer->GetRotation(YAxis), 0);
    // The reset has also brought the scene back from -10 to -2. So this is the visible height at
    // distance 2, divided by the 200 pixels of the view. The mouse went 10 pixels right and 10 up,
    // which gives about 0.083 for both axes.
    const float pixel = 2 * std::tan(22.5f / 180 * 3.14159265f) * 2 / 200;
    EXPECT_NEAR(viewer->GetTranslation(XAxis), 10 * pixel, 1e-5);
    EXPECT_NEAR(viewer->GetTranslation(YAxis), 10 * pixel, 1e-5);
    EXPECT_EQ(ends.count, 0);
    ReleaseButton(Button::Right);
    ReleaseButton();
    RunUntilIdle();
    EXPECT_EQ(begins.count, 1);
    EXPECT_EQ(ends.count, 1);
    // After the gesture has ended, moving the mouse must no longer affect the view.
    MoveMouse(10, 10);
    RunUntilIdle();
    EXPECT_EQ(viewer->GetRotation(YAxis), 0);
}

TEST_F(ObjectViewer3D, RotationIsSetInDegrees) {
    CCounter turns;
    viewer->GetRotationChangedEvent(XAxis).AddListener(turns);
    viewer->SetRotation(XAxis, 90);
    // Setting the same angle again isn't a change. The only other event comes from the reset
    // below.
    viewer->SetRotation(XAxis, 90);
    EXPECT_FLOAT_EQ(viewer->GetRotation(XAxis), 90);
    EXPECT_EQ(turns.count, 1);
    viewer->ResetView();
    EXPECT_EQ(viewer->GetRotation(XAxis), 0);
    EXPECT_EQ(turns.count, 2);
}

} // namespace
} // namespace Ardel::GUI::OpenGL
