/*
 * Builds a setup with the plug-ins that fonts, graphics, screens, CAN messages, LEDs, alarms and
 * checks need, and gives tests short ways to fill it and to look at the result. The helpers change
 * the setup inherited from NewSetup, and files go to a temporary folder that lives as long as the
 * struct. They are const although they change the setup, because they reach it through a pointer.
 */
#pragma once

#include <gtest/gtest.h>

#include "can/receive/can_request_item.h"
#include "can/receive/can_setup_signal.h"
#include "checks/all_setup_checks.h"
#include "features/leds/led_program_builder.h"
#include "features/leds/led_setup.h"
#include "features/logic/alarm_trigger_model.h"
#include "framework/base/paths.h"
#include "gauges/gauge.h"
#include "gauges/gauge_model.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_links.h"
#include "setup/model/setup_pages.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"
#include "widgets/properties/properties.h"

/// A setup with all features that affect its files, and a folder for those.
struct WholeSetup : NewSetup {
    using Item = quor::RCPtr<SetupItem>;

    explicit WholeSetup(uint16_t displayType = DISPLAY_JW6)
        : NewSetup(displayType, {plugInFonts, plugInGraphics, plugInScreens, plugInCanMessages,
                                 plugInLedSetup, plugInLedProgram, plugInAlarmTriggers, plugInSetupChecks}) {}

    quor::String pathOf(const char* name) const { return quor::fromSystemPath(folder.path / name); }
    // Each call writes to the same name, so a later copy takes the place of an earlier one.
    quor::String savedCopy() const {
        setup->saveCopy(pathOf("copy"));
        return pathOf("copy");
    }

    Item receive(const char* name) const {
        return CanSetupSignal::createNamed(*setup, 0, name).channelItem();
    }
    // The page must exist on the display, because the pointer is used without a check.
    ScreenPage& page(uint16_t id) const { return *setup->part<Screen>().page(id); }
    Gauge& addGauge(uint16_t type, const char* input = nullptr, uint16_t pageId = 1,
                    const wxRect& area = {40, 40, 200, 200}) const {
        Gauge& gauge = *page(pageId).gaugeModel().createGauge(type, area);
        if (input) setProperty(gauge, "gauge/input", input);
        return gauge;
    }
    // Makes a picture of 16 by 8 pixels in one colour. A different red value gives a picture with
    // other pixels.
    Graphic& addPicture(const char* name, unsigned char red = 200) const {
        wxImage image(16, 8);
        image.SetRGB({0, 0, 16, 8}, red, 100, 48);
        return *setup->part<GraphicModel>()
                    .addTemporary(Graphic::temporaryFromBitmap(name, image))
                    ->graphicAt(0);
    }

    static void setProperty(Gauge& gauge, const char* name, const quor::String& value) {
        // Stops at the first row of that name. The extra reference keeps the property alive in
        // case the new value rebuilds the rows while it's being set.
        for (const FlatProperty& row : gauge.properties().list().rows())
            if (row.property->getName() == name) return quor::RCPtr(row.property)->setStringValue(value);
        ADD_FAILURE() << "no property " << name;
    }

    /// Returns the page's pixels.
    static std::string looks(::Setup& shown, uint16_t id) {
        const wxImage image =
            ScreenImage(shown.part<ScreenGraphics>()).renderPreview(*shown.part<Screen>().page(id));
        // Three bytes per pixel, so a page of 100 by 50 pixels gives 15000 bytes. The length is
        // passed explicitly, because black pixels contain zero bytes.
        return {reinterpret_cast<const char*>(image.GetData()),
                size_t(3) * image.GetWidth() * image.GetHeight()};
    }

    const TemporaryFolder folder;
};
