/*
 * Builds a setup that serves as a demanding source for copying pages: the constructor first stores
 * the shared colour map and the page's font, then creates the gauges on page 2, and last walks
 * their property rows to assign whatever resource fits. Tests then render the page before and
 * after a copy and compare the pixels. The resources are member initialisers, so they exist before
 * the constructor's body uses them.
 */
#pragma once

#include "gauges/types/drawn_setup.h"
#include "graphics/fonts/font_setup.h"
#include "screens/library/library_setup.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "setup/sensors/colour_gradient.h"

/// A setup whose page 2 has a gauge of each type. Their properties use what they can of the setup: a vector
/// font, a graphic, a selector, a shared colour map or a channel.
struct DressedPage : LibrarySetup {
    DressedPage() : LibrarySetup(DISPLAY_JW6) {
        edit([this] {
            // Removes the gauges that the page starts with, so that only those created below are
            // drawn.
            page(2).item()->deleteItems(TID_GAUGE);
            ColourGradient heat;
            heat.addStop({{250, 120, 0}, 0});
            heat.addStop({{0, 120, 250}, 1});
            heat.writePresetItem(addItem(TID_COLOUR_GRADIENT, "Heat").get());
            writeFontOfPage(*page(2).item(), font);
        });
        edit([this] {
            for (int place = 0; const GaugeType& type : gaugeTypes())
                if (type.make && type.code != GAUGE_GROUP) {
                    // Places the gauges in rows of seven: place 8 gives column 1 and row 1, so its
                    // corner is at (110, 110). Skipped types take no place, because `place` grows
                    // only here.
                    page(2).gaugeModel().createGauge(type.code, {place % 7 * 110, place / 7 * 110, 100, 90});
                    ++place;
                }
        });
        // The rows are fetched anew for each index and for the size, since a reference or a count
        // kept from before an assignment could be outdated.
        for (const auto& gauge : page(2).gaugeModel().allGauges())
            // Setting a property may add others.
            for (size_t index = 0; index < rowsOf(*gauge).size(); ++index)
                dress(*rowsOf(*gauge)[index].property);
    }

    static const std::deque<FlatProperty>& rowsOf(Gauge& gauge) { return gauge.properties().list().rows(); }

    // Tells whether the row has this value type, even if it is disabled and gets nothing. A caller
    // that chains offers thus stops at the first matching type.
    template <class Value>
    static bool offer(quor::Property& row, const Value& value) {
        auto* const typed = dynamic_cast<quor::TypedProperty<Value>*>(&row);
        if (typed && row.isEnabled()) typed->assignValue(value);
        return typed;
    }
    void dress(quor::Property& row) {
        ColourGradient shared;
        shared.style = ColourGradient::Style::SharedPreset;
        shared.preset = "Heat";
        shared.usePresetRange = true;
        const bool isSelected = row.getName() == quor::String("gauge/graphicInput");
        // This row takes the selector as its source, so such a gauge shows the picture that the
        // selector chooses.
        if (isSelected) return void(offer(row, graphicSourceForChannel(selector)));
        // The first offer whose type matches ends the chain; a row that matches none keeps its
        // value.
        offer(row, font) || offer(row, logo) || offer(row, shared) ||
            offer(row, quor::GuardedPtr<SetupChannel>(oil.firstMatching(ChannelFlag::Numeric)));
    }

    /// Draws a page. All gauges show the same preview values, whatever was shown before.
    static wxImage pictureOf(ScreenPage& page) {
        for (const auto& gauge : page.gaugeModel().allGauges())
            for (const FlatProperty& row : rowsOf(*gauge))
                if (row.property->getName().Contains(L"review") && row.property->isEnabled())
                    row.property->setStringValue(gauge->typeNumber() == GAUGE_BITMAP ? "0" : "1");
        return ScreenImage(page.getSetup().part<ScreenGraphics>()).render(page);
    }

    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    const GaugeFont font = vectorFontOf(embedFont(*setup, fileOfFamily("DejaVu Serif")), 20);
    const quor::GuardedPtr<Graphic> logo = addPlain("logo.png", {200, 40, 90});
    const quor::RCPtr<SetupItem> selector = addSelector();

  private:
    quor::GuardedPtr<Graphic> addPlain(const char* name, quor::ColourRgba colour) {
        return setup->part<GraphicModel>()
            .addTemporary(Graphic::temporaryFromBitmap(name, plainImage({60, 40}, colour)))
            ->graphicAt(0);
    }
    quor::RCPtr<SetupItem> addSelector() {
        const quor::RCPtr<SetupItem> channel = add(ChannelKind::BitmapSelector, "Lamp").item();
        // The count comes first, so that slot 0 exists when the graphic is put there.
        graphicSourceForChannel(channel)->asInput()->setCount(1);
        graphicSourceForChannel(channel)->asInput()->setGraphic(0, addPlain("lamp.png", {0, 250, 0}));
        return channel;
    }
};
