/*
 * Checks what the three-dimensional objects draw, by letting OpenGL return lines and polygons in a
 * buffer instead of painting pixels. The fixture sets up a window, a device context, a rendering
 * context and a projection, which its Draw method reverses to get back the coordinates of the
 * object. The tests change a setting, draw the object and compare the number of shapes or their
 * corners and colours.
 */
#include "platform/drawing/Gdi.h"
#include "platform/drawing/OpenGL.h"
#include "platform/window/Painting.h"
#include "tests/gui/widget/HostWindow.h"
#include "tests/widgets/graphs/Plotted.h"
#include "widgets/graphs3d/ColorSurface.h"
#include "widgets/graphs3d/Grid3D.h"
#include "widgets/graphs3d/XYZCurves.h"

#include <gtest/gtest.h>

#include <set>

namespace Ardel::DataModel::GUIWidgets {
namespace {

// Uses OpenGL's feedback mode, which returns the lines and polygons that an object draws.
class Objects3D : public testing::Test {
protected:
    Objects3D() : dc(GetDC(host.widget.GetHandle())) {
        const PIXELFORMATDESCRIPTOR any{};
        SetPixelFormat(dc, ChoosePixelFormat(dc, &any), &any);
        context = wglCreateContext(dc);
        EXPECT_TRUE(wglMakeCurrent(dc, context));
        glViewport(0, 0, 400, 300);
        glMatrixMode(GL_PROJECTION);
        // The view leaves half a unit around the range from 0 to 1, and heights may reach 2
        // without being clipped.
        glOrtho(-0.5, 1.5, -0.5, 1.5, -2, 2);
        glMatrixMode(GL_MODELVIEW);
    }
    ~Objects3D() override {
        wglDeleteContext(context);
        ReleaseDC(host.widget.GetHandle(), dc);
    }

    using CVertex = std::array<float, 6>; // x, y and z from 0 to 1, then its colour
    struct CShape {
        int kind; // GL_LINE_TOKEN, GL_POLYGON_TOKEN
        std::vector<CVertex> corners;
    };
    std::vector<CShape> Draw(GUI::OpenGL::I3DObject& object) {
        std::vector<float> buffer(3000000);
        glFeedbackBuffer(static_cast<GLsizei>(buffer.size()), GL_3D_COLOR, buffer.data());
        glRenderMode(GL_FEEDBACK);
        object.Draw();
        // The count is negative if the buffer was too small, and the loop below then does nothing.
        // The largest surface drawn here needs at most 127 * 127 * 2 triangles of 23 numbers,
        // about 742000.
        const int count = glRenderMode(GL_RENDER);
        EXPECT_GE(count, 0);
        std::vector<CShape> shapes;
        for (const float* at = buffer.data(); at < buffer.data() + count;) {
            CShape shape{static_cast<int>(*at++), {}};
            if (shape.kind == GL_LINE_RESET_TOKEN) shape.kind = GL_LINE_TOKEN;
            // A polygon is followed by the number of its corners; a line is not and has 2. Each
            // corner takes seven numbers: the position, then red, green, blue and alpha, which is
            // skipped.
            const int corners = shape.kind == GL_POLYGON_TOKEN ? static_cast<int>(*at++) : 2;
            // This undoes the viewport and the projection: 400 pixels span 2 units, so x = 300
            // becomes 300 / 200 - 0.5 = 1, and a depth of 0.25 becomes 2 - 0.25 * 4 = 1.
            for (int i = 0; i < corners; ++i, at += 7)
                shape.corners.push_back(
                    {at[0] / 200 - 0.5f, at[1] / 150 - 0.5f, 2 - at[2] * 4, at[3], at[4], at[5]});
            shapes.push_back(std::move(shape));
        }
        return shapes;
    }
    // OpenGL may return each square as two triangles.
    int CountSquares(GUI::OpenGL::I3DObject& object) {
        // A polygon with n corners makes n - 2 triangles, so a square counts as two whether or not
        // it was split.
        int triangles = 0;
        for (const CShape& shape : Draw(object))
            triangles += static_cast<int>(shape.corners.size()) - 2;
        return triangles / 2;
    }

    // Must be declared before dc, which is initialised from its window.
    GUI::CHostWindow host;
    HDC dc;
    HGLRC context;
};

TEST_F(Objects3D, SurfaceIsColouredByItsHeight) {
    CFormulaSurface function("2*x");
    C3DColorSurface surface(function);
    EXPECT_EQ(CountSquares(surface), 127 * 127);
    surface.GetViewer().GetXConfig().SetPositionsCount(3);
    surface.GetViewer().GetYConfig().SetPositionsCount(2);
    EXPECT_EQ(CountSquares(surface), 2);
    for (const CShape& shape : Draw(surface))
        for (const CVertex& corner : shape.corners) {
            EXPECT_NEAR(corner[2], 2 * corner[0], 0.001) << "the height is not limited";
            EXPECT_NEAR(corner[3], std::min(2 * corner[0], 1.0f), 0.01) << "the colour is limited";
        }
    surface.GetViewer().GetXConfig().SetPositionsCount(INT32_MAX);
    EXPECT_EQ(CountSquares(surface), 1023);
    surface.GetViewer().GetXConfig().SetPositionsCount(1);
    EXPECT_TRUE(Draw(surface).empty());
    surface.GetViewer().GetXConfig().SetPositionsCount(5);
    function.Set("1/x");
    EXPECT_EQ(CountSquares(surface), 3) << "there is no square where the height is infinite";
}

TEST_F(Objects3D, CurvesAreDrawnAsALineWithABand) {
    CFormulaSurface function("x");
    C3DColorSurface wires(function);
    wires.SetDrawStyle(C3DColorSurface::WireFrame);
    EXPECT_EQ(Draw(wires).front().kind, GL_LINE_TOKEN);

    CFormulaCurve x("x"), y("0.5", 0.25);
    C3DXYZCurves curves(x, y);
    curves.SetPointsCount(3);
    const auto shapes = Draw(curves);
    // Three points give two line segments, and then polygons fill the band between the curve at
    // 0.5 and the default value 0.25.
    ASSERT_GE(shapes.size(), 4);
    EXPECT_EQ(shapes[1].kind, GL_LINE_TOKEN);
    const CVertex& end = shapes[1].corners[1];
    EXPECT_NEAR(end[0], 1, 0.001);
    EXPECT_NEAR(end[1], 0.5, 0.001);
    EXPECT_NEAR(end[2], 1, 0.001);
    EXPECT_EQ(shapes.back().kind, GL_POLYGON_TOKEN);
    std::set<int> heights; // in hundredths
    for (const CVertex& corner : shapes.back().corners)
        heights.insert(static_cast<int>(std::lround(corner[1] * 100)));
    EXPECT_EQ(heights, (std::set<int>{25, 50}));
    curves.SetPointsCount(1);
    EXPECT_TRUE(Draw(curves).empty());
}

TEST_F(Objects3D, GridHasThreePlanes) {
    const Objects::CParamInfo info = GetUnitInfo(), middle = GetUnitInfo(0.5);
    C3DGrid grid(info, info, middle);
    for (Controls::CParamViewerConfig* axis : {&grid.GetXConfig(), &grid.GetYConfig(), &grid.GetZConfig()})
        axis->SetPositionsCount(3);
    const auto lines = Draw(grid);
    // Each of the three planes has three lines in both directions: 3 * 3 * 2 = 18. Two of the
    // planes contain the z axis, so 6 lines are upright.
    EXPECT_EQ(lines.size(), 3 * 3 * 2);
    int upright = 0;
    for (const CShape& line : lines) {
        const auto differs = [&line](size_t axis) {
            return std::abs(line.corners[0][axis] - line.corners[1][axis]) > 0.5f;
        };
        upright += differs(2);
        EXPECT_EQ(differs(0) + differs(1) + differs(2), 1);
        EXPECT_NEAR(line.corners[0][3], 225 / 255.0, 0.001);
    }
    EXPECT_EQ(upright, 6);
    grid.GetXConfig().SetPositionsCount(INT32_MAX);
    // Positions on the x axis occur in two planes, at most 1024 in each. The other 12 lines are 6
    // in the plane without x and 3 in each of the others.
    EXPECT_LE(Draw(grid).size(), 2 * 1024 + 12u);
    grid.GetXConfig().SetPositionsCount(1);
    EXPECT_TRUE(Draw(grid).empty());
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
