/*
 * Lets tests edit gauges as a user does, through property rows, and look at the result as pixels.
 * DrawnSetup adds to GaugeSetup the access to rows by key, as text or as typed values, and helpers
 * for channels, graphics and reported problems. Its picture() passes the model to drawnPage(), and
 * the free functions compare such images or find a colour in them. While a DrawnSetup lives, the
 * handler for property errors writes into its refusal member.
 */
#pragma once

#include <set>

#include "gauges/gauge_renderer.h"
#include "gauges/gauge_setup.h"
#include "graphics/bitmaps/graphic_setup.h"
#include "graphics/fonts/font_manager.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup_check_model.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/typed_property.h"

/// Returns the page as the editor draws it, on black.
inline wxImage drawnPage(const GaugeModel& model, bool isSmooth = false) {
    const DisplayTypeInfo& display = model.getSetup().getDisplayType();
    wxImage image(display.width, display.height);
    GaugeRenderer renderer(FontManager::of(model.getSetup()));
    renderer.attachBitmap(image);
    renderer.setAntialiasedByDefault(isSmooth);
    model.drawPage(renderer);
    return image;
}

inline bool hasSamePixels(const wxImage& one, const wxImage& other) {
    // The sizes have to be compared first, since memcmp() reads as many bytes from both images.
    // Transparency isn't compared, because wxImage keeps it apart from the three colour bytes.
    return one.GetSize() == other.GetSize() &&
           std::memcmp(one.GetData(), other.GetData(), 3 * size_t(one.GetWidth()) * one.GetHeight()) == 0;
}

/// Returns the rectangle around all pixels of a colour.
inline wxRect boundsOfColour(const wxImage& image, quor::ColourRgba colour) {
    // Starts empty and stays so if no pixel matches. The match is exact, so blended pixels on
    // smooth edges don't count.
    wxRect bounds;
    const unsigned char* pixel = image.GetData();
    for (int index = 0, width = image.GetWidth(), count = width * image.GetHeight(); index < count;
         ++index, pixel += 3)
        if (pixel[0] == colour.red && pixel[1] == colour.green && pixel[2] == colour.blue)
            bounds.Union({index % width, index / width, 1, 1});
    return bounds;
}

// Stands in the global namespace like wxRect itself, so that googletest finds it and prints
// readable rectangles when a comparison fails.
inline std::ostream& operator<<(std::ostream& out, const wxRect& rect) {
    return out << rect.x << ',' << rect.y << ' ' << rect.width << 'x' << rect.height;
}

/// A page of a display that supports nearly everything. Its gauges are edited through their properties.
struct DrawnSetup : GaugeSetup {
    explicit DrawnSetup(uint16_t displayType = DISPLAY_JW6) : GaugeSetup(displayType, {plugInGraphics}) {
        quor::setPropertyErrorHandler([this](const std::exception& failure) { refusal = failure.what(); });
    }
    // The handler holds a pointer to this object and must not outlive it.
    ~DrawnSetup() { quor::setPropertyErrorHandler({}); }

    /// The message of the last edit that has failed.
    std::string refusal;

    wxImage picture(bool isSmooth = false) const { return drawnPage(model, isSmooth); }

    /// Returns a property by its key without "gauge/".
    static quor::Property& row(Gauge& gauge, const std::string& key) {
        quor::Property* const found = findProperty(gauge, ("gauge/" + key).c_str());
        // A misspelt key, or a row that the gauge's present type lacks, ends the test with its
        // name instead of a null access.
        if (!found) throw std::out_of_range("No row is called " + key);
        return *found;
    }
    static std::string textOf(Gauge& gauge, const std::string& key) {
        return row(gauge, key).getStringValue().toUtf8();
    }
    template <class Value>
    static void assign(Gauge& gauge, const std::string& key, const Value& value) {
        // The type of the argument has to be exactly that of the property: an int for a double
        // property makes the cast throw std::bad_cast.
        dynamic_cast<quor::TypedProperty<Value>&>(row(gauge, key)).assignValue(value);
    }
    using Settings = std::vector<std::pair<std::string, std::string>>;
    static void set(Gauge& gauge, const Settings& settings) {
        // Looks each row up just before its edit, since an earlier setting can change the rows:
        // after "type" is set to "Arc", the rows of the arc can follow in the same list. Order
        // therefore matters.
        for (const auto& [key, text] : settings) row(gauge, key).setStringValue(text);
    }

    quor::GuardedPtr<Graphic> addGraphic(const char* name, const wxImage& image) {
        return setup->part<GraphicModel>()
            .addTemporary(Graphic::temporaryFromBitmap(name, image))
            ->graphicAt(0);
    }
    SetupChannel& addChannel(const char* name, ChannelKind kind = ChannelKind::Scalar) {
        return *add(kind, name).firstMatching(ChannelFlag::Numeric);
    }

    /// Returns the problems that a gauge reports, one per line, without the names of page and gauge. Those
    /// that the check has fixed itself begin with "mended".
    std::string problemsOf(Gauge& gauge) const {
        // The scope needs an algorithm to run under. This one adds nothing, so the rows come from
        // the validate() call below.
        struct Check : SetupCheckAlgorithm {
            using SetupCheckAlgorithm::SetupCheckAlgorithm;
            void run() override {}
        };
        SetupCheckModel checks(*setup);
        const SetupCheckUpdateScope run(checks, checks.algorithm<Check>());
        gauge.validate(checks);
        const std::string prefix = quor::String(page.displayName() + ": " + gauge.name() + ": ").toUtf8();
        std::string lines;
        for (const auto& each : checks.rows()) {
            const std::string message = each->message.toUtf8();
            // The separator goes before every line but the first, so no problems give an empty
            // string and one problem has no line break.
            lines += lines.empty() ? "" : "\n";
            if (each->fixed) lines += "mended: ";
            lines += message.substr(message.starts_with(prefix) ? prefix.size() : 0);
        }
        return lines;
    }
};
