#include "widgets/frames/geometry_setting.h"

#include <map>

#include <wx/display.h>
#include <wx/toplevel.h>

#include "framework/base/numbers.h"
#include "framework/base/string_list.h"

namespace qwx {

namespace {

/// Converts a window's geometry to and from a text: "x=10,y=20,w=800,h=600".
class GeometryText final : public wxTopLevelWindow::GeometrySerializer {
  public:
    GeometryText() = default;
    explicit GeometryText(const quor::String& text) {
        for (const auto& part : quor::split(text, ",")) {
            const auto field = quor::split(part, "=");
            const auto value = field.size() == 2 ? quor::stringToInt(field[1]) : std::nullopt;
            if (value) fields[field[0]] = *value;
        }
    }

    quor::String text() const {
        quor::StringList parts;
        for (const auto& [name, value] : fields) parts.push_back(quor::String("%0=%1").arg(name).arg(value));
        return quor::join(parts, ",");
    }
    /// True if a screen shows the middle of the title bar, so that the user can move the window. The upper
    /// edge of a maximised window may be above the screen.
    bool isReachable() const {
        constexpr int insideTitle = 8;
        const wxPoint title(get("x") + get("w") / 2, get("y") + insideTitle);
        return get("w") > 0 && wxDisplay::GetFromPoint(title) != wxNOT_FOUND;
    }

    bool SaveField(const wxString& name, int value) const override {
        fields[name] = value;
        return true;
    }
    bool RestoreField(const wxString& name, int* value) override {
        const auto found = fields.find(name);
        // A window that was minimised when it closed has to be seen when it opens again.
        if (found == fields.end() || name == wxS("Iconized")) return false;
        *value = found->second;
        return true;
    }

  private:
    int get(const char* name) const {
        const auto found = fields.find(name);
        return found == fields.end() ? 0 : found->second;
    }

    mutable std::map<quor::String, int> fields; // mutable, as the toolkit saves into a constant object
};

quor::String geometryOf(const wxTopLevelWindow& window) {
    const GeometryText geometry;
    window.SaveGeometry(geometry);
    return geometry.text();
}

} // namespace

GeometrySetting::GeometrySetting(const quor::String& key, wxTopLevelWindow* window)
    : SettingsProperty(key), window(window) {
    // Soon after this event, the window manager removes the border and moves the window to the corner.
    window->Bind(wxEVT_SHOW, [window, lastShown = lastShown](wxShowEvent& event) {
        event.Skip();
        if (!event.IsShown()) *lastShown = geometryOf(*window);
    });
}

void GeometrySetting::setValue(const quor::Variant& value) {
    GeometryText geometry(value.toString());
    if (!geometry.isReachable()) return;
    // The toolkit counts title bar and border only after the window's size has changed.
    window->SetSize(window->GetSize() + wxSize(1, 1));
    window->RestoreToGeometry(geometry);
}

quor::Variant GeometrySetting::getValue() const {
    return window->IsShown() || lastShown->empty() ? geometryOf(*window) : *lastShown;
}

} // namespace qwx
