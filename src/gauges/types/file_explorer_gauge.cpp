/*
 * Draws, stores and edits a gauge that lists files, with a caption above a rule and one sample
 * entry for each look. Plain values live in the gauge's own item, while the font and colour of
 * normal and selected entries live in two child items. Loading starts from the page's defaults and
 * lets stored values replace them. The child items may be absent, so each path that writes a style
 * first calls storeMissingStyles().
 */
#include "gauges/types/file_explorer_gauge.h"

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "graphics/fonts/gauge_font_property.h"

using quor::translate;

namespace {

GaugeProperties::Key explorerKey(const char* name, GaugeCategory category = GaugeCategory::Appearance) {
    return {std::string("gauge/FileExplorerGauge/") + name, category};
}

} // namespace

// Stacks the rows from the top down. With a text height of 16 and a spacing of 2, a row is 18
// high, the rule is at 22, the caption at 3, the normal entry at 24 and the selected bar at 42.
void FileExplorerGauge::draw(GaugeRenderer& renderer) {
    constexpr int margin = 10;
    const int spacing = lineSpacing.value();
    renderer.setFont(styles[Normal].font, styles[Normal].colour.value());
    renderer.setPen(lineColour.value());
    renderer.setBrush(backgroundColour.value());
    renderer.drawRectangle(wxRect(size()));

    const int rowHeight = renderer.textHeight() + spacing;
    const int rule = rowHeight + spacing + 2;
    renderer.drawLine({0, rule}, {width.value() - 1, rule});
    renderer.drawText(caption.value(), {margin, spacing + 1});
    renderer.drawText(translate("Normal Items"), {margin, rule + spacing});

    renderer.setFont(styles[Selected].font, styles[Selected].colour.value());
    // The font of selected entries is already set here, so the bar's height follows that font and
    // not the normal one. Starting at 1 and being 2 narrower than the gauge, the bar leaves the
    // outline visible.
    const wxRect bar(1, rule + spacing + rowHeight, width.value() - 2, renderer.textHeight() + spacing);
    renderer.setBrush(selectedFill.value());
    renderer.fillRectangle(bar);
    renderer.drawText(translate("Selected Items"), {margin, bar.y});

    renderer.setFont(styles[Normal].font, unsupportedColour.value());
    renderer.drawText(translate("Unsupported Items"), {margin, bar.y + bar.height});
}

// Must run before stored values are read, since load() keeps these styles for a child that is
// absent or has no valid font.
void FileExplorerGauge::takePageDefaults() {
    lineColour.resetTo(pageDefaults().line);
    styles[Normal].colour.resetTo(pageDefaults().text);
    styles[Selected].colour.resetTo({255, 255, 255});
    for (TextStyle& style : styles) style.font = pageDefaults().font;
}

// The page's defaults come before writeValues(), so that the new item stores the page's line
// colour. The styles go into child items and are therefore stored separately at the end.
void FileExplorerGauge::add(const wxRect& rect) {
    writeIdentity();
    takePageDefaults();
    setGeometry(rect);
    writeValues(x, y, width, height, caption, repeatInterval, seekInterval, backgroundColour, selectedFill,
                lineColour, lineSpacing, unsupportedColour);
    storeMissingStyles();
}

void FileExplorerGauge::load() {
    loadCommon();
    takePageDefaults();
    loadValues(caption, repeatInterval, seekInterval, backgroundColour, selectedFill, lineColour, lineSpacing,
               unsupportedColour);
    // A missing child is skipped and not created here, so the style keeps the page's font and
    // colour.
    for (const StyleIndex index : {Normal, Selected}) {
        const quor::RCPtr<SetupItem> child = subItem(index);
        if (!child) continue;
        styles[index].colour.load(*child);
        if (const GaugeFont font(*child); font.isValid()) styles[index].font = font;
    }
    // Loading changes the item only where an upgrade is allowed; otherwise the styles exist just
    // in memory until the user edits one.
    if (mayUpgrade()) storeMissingStyles();
}

// The children are stored in index order, so if the second exists, the first does too and nothing
// is left to do. The loop starts at the number of present children: an item with one child gets
// only the selected style, and the existing child stays untouched.
void FileExplorerGauge::storeMissingStyles() {
    if (subItem(Selected)) return;
    const SetupUndoScope step(getSetup(), translate("Gauge Property Change"));
    for (size_t index = item()->itemCount(TID_GROUP); index < styles.size(); ++index) {
        const quor::RCPtr<SetupItem> child = item()->appendItem(TID_GROUP);
        styles[index].colour.store(*child);
        styles[index].font.writeToItem(*child);
    }
}

void FileExplorerGauge::defineProperties(GaugeProperties& rows) {
    Gauge::defineProperties(rows);
    rows.addVisibility();
    uint16_t input = RID_INPUT;
    // The inputs take consecutive reference numbers from RID_INPUT on, so the order of these names
    // decides which reference each one edits. "buttonUp" gets RID_INPUT and "videoSeekOffset" gets
    // RID_INPUT + 4.
    for (const char* const name : {"buttonUp", "buttonDown", "buttonOk", "buttonContext", "videoSeekOffset"})
        rows.addInput(explorerKey(name, GaugeCategory::Buttons), input++);
    rows.add(explorerKey("buttonRepeatDelay", GaugeCategory::Buttons), repeatInterval);
    rows.add(explorerKey("videoSeekInterval", GaugeCategory::Buttons), seekInterval);
    rows.add(explorerKey("caption"), caption);
    rows.add(explorerKey("lineSpacing"), lineSpacing);
    rows.add("gauge/backgroundColour", backgroundColour);
    rows.add("gauge/lineColour", lineColour);
    rows.add(explorerKey("selectedFill"), selectedFill);
    defineStyleProperties(rows, Normal, "normalFont", "normalTextColour");
    defineStyleProperties(rows, Selected, "selectedFont", "selectedTextColour");
    rows.add(explorerKey("unsupportedTextColour"), unsupportedColour);
}

// Builds the two rows of one style. The closures keep the index and look the style and its child
// up at each call, so they also work for a child that is created after the rows.
void FileExplorerGauge::defineStyleProperties(GaugeProperties& rows, StyleIndex index, const char* fontKey,
                                              const char* colourKey) {
    const auto setFont = [this, index](const GaugeFont& font) {
        if (!mayWrite()) return;
        const GaugeChangeScope change(*this);
        // The child is dereferenced in the next step, so it must exist by then. This also stores
        // the other style if that is missing.
        storeMissingStyles();
        setFontKeepingPosition(styles[index].font, font, *subItem(index));
    };
    const auto setColour = [this, index](quor::ColourRgba colour) {
        if (!mayWrite()) return;
        const GaugeChangeScope change(*this);
        // As for the font, this makes sure that there is a child to write the colour to.
        storeMissingStyles();
        styles[index].colour.set(*subItem(index), colour);
    };
    rows.add(
        explorerKey(fontKey), [this, index] { return styles[index].font; }, setFont,
        GaugeFontPropertyPolicy(getSetup()));
    rows.add(
        explorerKey(colourKey), [this, index] { return styles[index].colour.value(); }, setColour,
        quor::ColourPropertyPolicy([this, index] { return styles[index].colour.defaultValue(); }));
}
