/*
 * Shows a box made of three rows of three images and reads pixels back to see which image covers
 * which place. The red channel carries the number of the piece, so one pixel is enough to identify
 * it.
 */
#include "widgets/ImageGroupBox.h"

#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

class ImageGroupBox : public SkinWindow {
protected:
    using Box = CImageGroupBoxGraphics;

    void SetPiece(int piece, const Core::C2DSize& size) {
        // One is added so that piece 0 isn't plain black; PieceAt() subtracts it again.
        const auto shade = static_cast<uint8_t>(piece + 1);
        box.GetGraphics()->SetNormalImage(piece, *Graphics::MakePicture(size, {shade, 0, 0}), nullptr);
    }
    int PieceAt(int x, int y) { return static_cast<int>(PixelAt(x, y) >> 16) - 1; }

    CGUIImageGroupBox box;
};

TEST_F(ImageGroupBox, FillsAnySizeWithNinePieces) {
    for (int piece = 0; piece < Box::PiecesCount; ++piece) {
        EXPECT_TRUE(box.IsTransparent()) << "some pieces have no image yet";
        SetPiece(piece, {10, 10});
    }
    EXPECT_FALSE(box.IsTransparent());
    box.SetSize({100, 60});
    Show(box);
    const int columns[] = {0, 9, 10, 89, 90, 99}, rows[] = {0, 9, 10, 49, 50, 59};
    const platform::headless::Picture picture = TakePicture();
    // Pieces count row by row: row 3 and column 5 of the samples give 1 * 3 + 2 + 1 = 6, the shade
    // of piece 5.
    for (int row = 0; row < 6; ++row)
        for (int column = 0; column < 6; ++column)
            EXPECT_EQ(picture.At(columns[column], rows[row]) >> 16, row / 2u * 3 + column / 2 + 1);

    box.SetSize({15, 60});
    EXPECT_EQ(PieceAt(0, 30), Box::Left);
    EXPECT_EQ(PieceAt(14, 0), Box::TopRight) << "corners overlap when there is no room";
}

TEST_F(ImageGroupBox, RepeatsOrStretchesItsCentre) {
    box.GetGraphics()->SetNormalImage(Box::Center, *Graphics::MakeBands({2, 1}, {{1, 0, 0}, {9, 0, 0}}),
                                      nullptr);
    box.SetSize({20, 8});
    Show(box);
    // The picture has two rows. Repeated, row 1 shows the second one; stretched to 8 rows, each of
    // them covers 4, so row 1 shows the first.
    EXPECT_EQ(PieceAt(19, 1), 8);
    EXPECT_EQ(PieceAt(19, 2), 0);
    box.GetGraphics()->SetFillMode(Graphics::CImageGraphics::DrawStretched);
    EXPECT_EQ(PieceAt(19, 1), 0);
    EXPECT_EQ(PieceAt(19, 7), 8);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
