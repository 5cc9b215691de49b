/*
 * Checks grid cell renderers by taking a picture of the grid and counting the pixels that have
 * exactly one colour. The fixture fills a model with three rows, one with an icon, one without and
 * one that paints itself, and use() installs the renderer under test before pixelsIn() looks at a
 * row. Widths and check box positions are instead asked of the renderer directly, with a
 * GridCellRenderInfo for a cell of 200 x 20 pixels.
 */
#include <gmock/gmock.h>

#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/grid/colour_cell_renderer.h"
#include "widgets/grid/gradient_cell_renderer.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/windows/panel.h"

using quor::ValueRole;

namespace {

const quor::ColourRgba red{255, 0, 0};
const quor::ColourRgba green{0, 255, 0};

/// Returns an icon of 16 x 16 pixels in one colour.
qwx::Icon block(quor::ColourRgba colour) {
    wxImage image(16, 16);
    image.SetRGB(wxRect(image.GetSize()), colour.red, colour.green, colour.blue);
    return qwx::Icon::fromFixedBitmap(wxBitmap(image));
}

struct Row {
    quor::String text;
    qwx::Icon icon;
    bool drawsItself = false;
};

struct RowTraits : quor::FieldTraitsColumns<Row> {
    RowTraits() {
        Column& column = columns.emplace_back();
        column.textGetter = [](const Row& row) { return row.text; };
        column.showsIcon = true;
        column.roleGetters[ValueRole::Icon] = [](const Row& row) { return qwx::toVariant(row.icon); };
        // Returning false leaves the cell to the renderer, and returning true says that it has
        // been painted.
        column.drawCell = [](const Row& row, const quor::FieldTraitsDrawParams& params) {
            if (!row.drawsItself) return false;
            // Without a pen the rectangle has no outline in another colour, so all of its pixels
            // count as green.
            params.info.dc->SetPen(*wxTRANSPARENT_PEN);
            params.info.dc->SetBrush(wxBrush(qwx::toWxColour(green)));
            params.info.dc->DrawRectangle(params.info.bounds);
            return true;
        };
    }
};

/// A grid whose rows are 20 pixels high.
class GridCellRenderers : public WindowTest {
  protected:
    using Model = quor::VectorModel<Row, RowTraits>;

    // Held by pointer so that a test can destroy the model while the grid and its renderer still
    // exist.
    std::unique_ptr<Model> model = std::make_unique<Model>();
    qwx::ModelGridAuto* const grid = new qwx::ModelGridAuto(frame);

    void SetUp() override {
        model->append({"Icon", block(red)});
        model->append({"No icon", {}});
        model->append({"Drawn", {}, true});
        grid->setModel(model.get());
    }
    // The grid belongs to the frame rather than to this class, so it must let go of the model
    // before the members are destroyed.
    void TearDown() override { grid->setModel(nullptr); }

    void use(quor::RCPtr<qwx::IGridCellRenderer> renderer) {
        grid->setCellRenderer(std::move(renderer));
        // pixelsIn() finds a row by multiplying by 20, so its results depend on this height.
        grid->setRowHeight(20);
    }
    /// Returns how many pixels of the row have the colour, and the position of the first one.
    std::pair<int, int> pixelsIn(int row, quor::ColourRgba colour) {
        const wxImage image = picture(grid->viewport());
        int count = 0;
        // Stays -1 if no pixel has the colour.
        int first = -1;
        // Columns form the outer loop, so the first hit is the leftmost one. Just the left 100
        // pixels are searched, which limits a full row to 100 x 20 = 2000.
        for (int x = 0; x < 100; ++x) {
            for (int y = row * 20; y < row * 20 + 20; ++y) {
                if (image.GetRed(x, y) != colour.red || image.GetGreen(x, y) != colour.green ||
                    image.GetBlue(x, y) != colour.blue) {
                    continue;
                }
                ++count;
                if (first < 0) first = x;
            }
        }
        return {count, first};
    }
    int preferredWidth(int row) {
        qwx::MeasureDc dc;
        qwx::GridCellRenderInfo info(*grid, dc, row, 0, {0, 0, 200, 20});
        info.text = grid->cellText(row, 0);
        // Taking off the width of the text leaves what the renderer adds for icon and margins, so
        // rows with different texts can be compared.
        return grid->cellRenderer().preferredWidth(info) - dc.GetTextExtent(info.text).x;
    }
};

TEST_F(GridCellRenderers, DrawCellsAsTheirColumnsSay) {
    use(new qwx::ModelTraitsRenderer(*model));
    // All 16 x 16 = 256 pixels of the icon are visible and unblended, beginning 2 pixels from the
    // left edge.
    EXPECT_EQ(pixelsIn(0, red), std::pair(256, 2));
    EXPECT_EQ(pixelsIn(1, red).first, 0);
    EXPECT_EQ(pixelsIn(2, green).first, 2000);
    EXPECT_EQ(preferredWidth(0) - preferredWidth(1), 16);

    grid->SetFocus();
    // Selecting the focused cell must not tint or move its icon.
    grid->setSelection(quor::ModelSelection({0, 0}));
    EXPECT_EQ(pixelsIn(0, red), std::pair(256, 2));

    // The grid isn't told that the model has gone. Painting must cope with that and leave out the
    // icon.
    model.reset();
    grid->invalidate();
    EXPECT_EQ(pixelsIn(0, red).first, 0) << "The renderer has outlived its model";
}

TEST_F(GridCellRenderers, DrawSwatches) {
    const auto isFirst = [](const qwx::GridCellRenderInfo& info) { return info.row == 0; };
    // An empty optional means that the cell gets no swatch, which row 1 checks.
    use(new qwx::ColourGridCellRenderer(
        [&](const auto& info) { return isFirst(info) ? std::optional(red) : std::nullopt; }));
    EXPECT_EQ(pixelsIn(0, red), std::pair(18 * 14, 3)) << "Inside of a thin black frame";
    EXPECT_EQ(pixelsIn(1, red).first, 0);
    // A gradient from red to red is a single colour, so the same exact count applies as for the
    // plain swatch.
    use(new qwx::GradientGridCellRenderer([&](const auto& info) {
        return isFirst(info) ? std::optional(qwx::Gradient(red, red)) : std::nullopt;
    }));
    EXPECT_EQ(pixelsIn(0, red), std::pair(18 * 14, 3));
    EXPECT_EQ(pixelsIn(1, red).first, 0);
}

TEST_F(GridCellRenderers, KeepCheckBoxesBesideTheirTexts) {
    qwx::MeasureDc dc;
    using enum quor::Alignment;
    const auto boxAt = [&](quor::Alignment alignment, const char* text) {
        grid->look.setColumnAlignment(alignment, 0);
        qwx::GridCellRenderInfo info(*grid, dc, 0, 0, {0, 0, 200, 20});
        info.text = text;
        const wxRect box = grid->cellRenderer().checkBoxRect(info);
        // The middle of the box, rounded down to a whole pixel, which is why the centred case
        // below allows a difference of 1 from 100, half the cell's width.
        return box.x + box.width / 2;
    };
    // Beside a text, the box keeps its place on the left even in a centred column. With an empty
    // text, a right-aligned column leaves it there too, and centring alone moves it.
    EXPECT_EQ(boxAt(Left, "Text"), boxAt(Centre, "Text"));
    EXPECT_EQ(boxAt(Left, "Text"), boxAt(Right, ""));
    EXPECT_NEAR(boxAt(Centre, ""), 100, 1) << "A box alone stands in the middle of a centred column";
}

} // namespace
