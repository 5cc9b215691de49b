/*
 * Draws a cursor at the point given by two preview values, over an optional background.
 * cursorPixel maps each value from its axis limits to a pixel of the gauge, and CrossHairCursor
 * then draws the chosen shape around that point. The shapes rely on the pen and brush that
 * CrossHairGauge::draw has set just before. The line colour starts from the page defaults, which
 * must be taken before values are written or loaded.
 */
#include "gauges/types/cross_hair_gauge.h"

#include <array>

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/input_name.h"
#include "setup/channels/logic_terms.h"

using quor::translate;

template <>
const quor::EnumTraits<CrossHairType>& quor::EnumTraits<CrossHairType>::instance() {
    using enum CrossHairType;
    static const EnumTraits traits(SquareBlock, {{SquareBlock, "Square Block"},
                                                 {RoundBlock, "Round Block"},
                                                 {Target, "Target"},
                                                 {Circle, "Circle"},
                                                 {Square, "Square"},
                                                 {Diamond, "Diamond"},
                                                 {Plus, "Plus"},
                                                 {OpenPlus, "Open Plus"},
                                                 {Times, "Times"},
                                                 {Corners, "Corners"}});
    return traits;
}

namespace {

/// Draws the cursor with the renderer's pen and brush, in exactly the pixels that the display uses.
struct CrossHairCursor {
    GaugeRenderer& renderer;
    const int x;
    const int y;
    const int side;
    const int thickness;

    // Members are initialised in the order of declaration, so these must stay below the values
    // they use. The edges right and bottom lie just outside the box: x = 50 and side = 15 give
    // left = 43 and right = 58, and the box fills the columns 43 to 57.
    const int left = x - side / 2;
    const int top = y - side / 2;
    const int right = left + side;
    const int bottom = top + side;
    const int spread = thickness / 2; ///< how far a thick line reaches to the left or upwards
    const int arm = side / 3 + 1;

    void draw(CrossHairType shape) const {
        const wxRect box(left, top, side, side);
        switch (shape) {
            case CrossHairType::SquareBlock:
                return renderer.fillRectangle(box);
            case CrossHairType::RoundBlock:
                return renderer.drawEllipse(box);
            case CrossHairType::Target:
                // The inner ring has the thickness as its radius, so it grows with the line
                // setting while the outer ring follows the cursor size.
                ring({x - thickness, y - thickness, 2 * thickness, 2 * thickness});
                return ring(box);
            case CrossHairType::Circle:
                return ring(box);
            case CrossHairType::Square:
                // The last row and column are one less than bottom and right, which keeps the
                // centre lines of the sides inside the box.
                for (const int row : {top, bottom - 1}) across(left, row, side);
                for (const int column : {left, right - 1}) down(column, top, side);
                return;
            case CrossHairType::Diamond:
                // The first point is repeated at the end to close the outline.
                return renderer.drawPolygonOutline(
                    std::array<wxPoint, 5>{{{x, top}, {right, y}, {x, bottom}, {left, y}, {x, top}}});
            case CrossHairType::Plus:
                // The extra pixel makes the line include bottom, so an even side is centred: x =
                // 50 and side = 16 cover 42 to 58, with 8 pixels on either side.
                down(x, top, side + 1);
                return across(left, y, side + 1);
            case CrossHairType::OpenPlus:
                // The second arm ends exactly at bottom. With top = 43 and side = 15, an arm has 6
                // pixels, so the arms cover the rows 43 to 48 and 53 to 58 and leave a gap of
                // four.
                for (const int row : {top, bottom - arm + 1}) down(x, row, arm);
                for (const int column : {left, right - arm + 1}) across(column, y, arm);
                return;
            case CrossHairType::Times:
                return times();
            case CrossHairType::Corners:
                return corners();
        }
    }

    void across(int from, int row, int length) const {
        // A line of thickness 3 at row 20 covers 19 to 21. An even thickness can't be centred and
        // reaches further upwards: 2 covers 19 and 20.
        renderer.fillRectangle({from, row - spread, length, thickness});
    }
    void down(int column, int from, int length) const {
        renderer.fillRectangle({column - spread, from, thickness, length});
    }
    void ring(const wxRect& box) const {
        // The transparent brush leaves the inside open. It stays set in the renderer, so a filled
        // shape drawn afterwards would need its brush set again.
        renderer.setBrush({.alpha = 0});
        renderer.drawEllipse(box);
    }

    /// Draws the falling diagonal, shifted by this distance, and the rising one as its mirror image.
    void diagonals(int sideways, int downwards) const {
        renderer.drawLine({left + sideways, top + downwards}, {right + sideways, bottom + downwards});
        renderer.drawLine({left + sideways, bottom - downwards}, {right + sideways, top - downwards});
    }
    void times() const {
        diagonals(0, 0);
        // A thickness of 1 needs no further lines. Even rounds shift the diagonals along one axis
        // more than the other, by (1, 0) and (0, 1) at first, which fills the gaps between the
        // lines that odd rounds shift by (1, -1) and (-1, 1).
        for (int round = 0; round < thickness - 1; ++round) {
            const int shift = (round + 1) / 2;
            const int between = round % 2 == 0 ? 1 : 0;
            diagonals(shift + between, -shift);
            diagonals(-shift, shift + between);
            if (between) renderer.drawLine({left, bottom}, {right, top});
        }
    }

    void corners() const {
        const int half = side / 2;
        // The far arm starts so that an odd thickness ends it on the edge pixel. For side = 15 and
        // thickness 1, the offsets are -7 to -2 for the near arm and 2 to 7 for the far one; with
        // thickness 2, the far arm covers 1 to 6.
        const int farArm = half + thickness % 2 - arm;
        for (const int edge : {-half, half}) {
            for (const int from : {-half, farArm}) {
                across(x + from, y + edge, arm);
                down(x + edge, y + from, arm);
            }
        }
    }
};

int cursorPixel(double value, double minimum, double maximum, int length) {
    // Equal limits would divide by zero, so they give the start of the axis. Reversed limits work
    // and turn the axis round: 25 between 100 and 0 gives 0.75.
    const double fraction = minimum == maximum ? 0 : (value - minimum) / (maximum - minimum);
    // Values outside the limits stop at the ends. With a length of 320 and limits of 0 and 100, 25
    // gives pixel 80, -5 gives 0 and 130 gives 320.
    return fraction > 0 ? static_cast<int>(length * std::min(fraction, 1.0)) : 0;
}

} // namespace

void CrossHairGauge::draw(GaugeRenderer& renderer) {
    // The background comes first, as it would otherwise cover the cursor.
    background.draw(renderer);
    const quor::ColourRgba colour = applyColourController(lineColour.value(), 0, 0);
    renderer.setPen(colour);
    // Some shapes are filled and others are outlined, so pen and brush both get the colour.
    renderer.setBrush(colour);
    // The values fill the first five members in their declared order; the edges and the arm length
    // follow from them.
    CrossHairCursor{renderer, cursorPixel(previewX, minimumX.value(), maximumX.value(), width.value()),
                    cursorPixel(previewY, minimumY.value(), maximumY.value(), height.value()),
                    cursorSize.value(), thickness.value()}
        .draw(shape.value());
}

void CrossHairGauge::takePageDefaults() {
    lineColour.resetTo(pageDefaults().line);
}

void CrossHairGauge::add(const wxRect& rect) {
    // The page's colour must be in place before writeValues stores it in the new item.
    takePageDefaults();
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y, width, height, lineColour, cursorSize, minimumX, minimumY, maximumX, maximumY, shape,
                thickness);
    background.add();
}

void CrossHairGauge::load() {
    loadCommon();
    // Taken after loadValues, the page's colour would replace the one stored in the item.
    takePageDefaults();
    loadValues(lineColour, cursorSize, minimumX, minimumY, maximumX, maximumY, shape, thickness);
    background.load();
}

void CrossHairGauge::recalculate() {
    // The cursor's range follows this size too, since draw scales the preview values to the width
    // and height.
    if (!isResizable()) takeSize(background.image().GetSize());
}

quor::String CrossHairGauge::inputText() const {
    const quor::String across = inputDisplayName(item(), inputX);
    const quor::String along = inputDisplayName(item(), inputY);
    // Both names are joined if both exist. Otherwise the one that exists stands alone, and the
    // result is empty if neither does.
    if (!across.empty() && !along.empty()) return translate("%0 vs %1").arg(across).arg(along);
    return across.empty() ? along : across;
}

void CrossHairGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    // An input whose channel was lost but still has a name doesn't count as empty, so it causes no
    // warning here.
    const auto isEmpty = [this](uint16_t input) {
        return !hasInput(input) && findLostChannel(*item(), input).value_or(LostChannel()).name.empty();
    };
    if (isEmpty(inputX)) reportWarning(checks, translate("Missing Input X"));
    if (isEmpty(inputY)) reportWarning(checks, translate("Missing Input Y"));
}

void CrossHairGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.addInput("gauge/inputX", inputX);
    rows.addInputFilter("gauge/inputFilterX", item(), inputX);
    rows.addInput("gauge/inputY", inputY);
    rows.addInputFilter("gauge/inputFilterY", item(), inputY);
    // The preview values are what draw passes to cursorPixel, so these two rows move the cursor in
    // the editor.
    rows.addPreview("gauge/inputPreviewValueX", previewX, inputX);
    rows.addPreview("gauge/inputPreviewValueY", previewY, inputY);
    rows.addPosition();
    rows.addSize();
    rows.addVisibility();
    rows.add("gauge/lineColour", lineColour);
    background.defineProperties(rows);
    rows.add("gauge/cursorPixelSize", cursorSize);
    rows.add("gauge/cursorShape", shape, quor::EnumPolicy<CrossHairType>());
    rows.add("gauge/cursorThickness", thickness);
    rows.add("gauge/minimumValueX", minimumX, rows.number(inputX));
    rows.add("gauge/maximumValueX", maximumX, rows.number(inputX));
    rows.add("gauge/minimumValueY", minimumY, rows.number(inputY));
    rows.add("gauge/maximumValueY", maximumY, rows.number(inputY));
    rows.addColourController();
}
