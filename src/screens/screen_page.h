#pragma once

#include <memory>

#include <wx/gdicmn.h>

#include "framework/base/guarded_object.h"
#include "gauges/gauge_page.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_update_listener.h"

class GaugeModel;
class Properties;
class Screen;
class SetupUndoTarget;
class wxImage;

/// One page of the display: its gauges, their default colours and font, and the page's own properties.
/// `Screen` creates the page, and destroys it when its item is removed.
///
/// Setters write in the caller's undo step, unless their comment says otherwise.
class ScreenPage final : public GaugePage,
                         public quor::GuardedObject,
                         private SetupNodeListener,
                         private SetupUpdateListener {
  public:
    /// One of the six colours, such as `&GaugeDefaults::fill`.
    using ColourRole = quor::ColourRgba GaugeDefaults::*;

    /// Reads the settings and the gauges.
    ScreenPage(Screen& screen, uint16_t id, quor::RCPtr<SetupItem> item);
    ScreenPage(const ScreenPage&) = delete;
    ~ScreenPage() override;

    Screen& screen() const { return owner; }
    Setup& getSetup() const override;
    const quor::RCPtr<SetupItem>& item() const override { return pageItem; }
    uint16_t number() const override { return id; }
    GaugeModel& gaugeModel() const { return *gauges; }
    /// The size of the display in pixels.
    wxSize screenSize() const;

    /// Increases whenever the page looks different or gets another number. A picture of the page is up to
    /// date while the count is the same.
    int changeCount() const { return changes; }
    /// Increases the change count, and emits `Screen::pageChanged`. The page calls this itself after changes.
    void notifyChanged();

    // Names
    /// The name of the page's type, such as "Splash Screen"; empty for an ordinary page.
    quor::String typeName() const;
    /// The type's name, or "3" for an ordinary page.
    quor::String idText() const;
    /// "3: Race" for a page with a name; else the type's name, or "Screen 3" for an ordinary page.
    quor::String displayName() const override;
    quor::String name() const;
    void setName(const quor::String& text);
    quor::String comment() const;
    /// The tags, separated by semicolons.
    quor::String tags() const;

    // Kinds and contents
    /// True if the page is predefined, or isn't one of the user's screens. Such a page can't be moved.
    bool isSpecialPage() const;
    bool isAlarmPage() const;
    bool isOnChangePage() const;
    bool isSplashPage() const;
    /// True if the page has only what a new page has: a text with its number.
    bool isDefaultPage() const;
    bool isEmpty() const;
    /// True if the page has the standard colour, and shows nothing or only its number.
    bool isBlank() const;
    /// True for a default page, and for an ordinary page that is blank and has neither a name nor events.
    bool isUnused() const;
    bool hasKeypadEvents() const;
    /// False if the item is marked as not in use. Unlike `isUnused`, this doesn't depend on the contents.
    bool isUsed() const;
    bool isFavourite() const;
    void setFavourite(bool isMarked);
    /// Returns the picture of the page that a locked setup stores; invalid if there is none.
    wxImage storedImage() const;

    // Enabling the page on the display
    bool supportsEnable() const;
    bool isEnabled() const;
    /// Enables or disables the page. Throws a quor::Exception if it doesn't support that.
    void setEnabled(bool enable);
    /// Enables or disables the page, in an undo step of its own. Does nothing if the page doesn't support it.
    void toggleEnabled();

    // Appearance
    const GaugeDefaults& defaults() const override { return settings; }
    void setColour(ColourRole role, quor::ColourRgba colour);
    void setDefaultFont(const GaugeFont& font);
    /// These two functions return the page's setting, or else the setting of PAGE_ALL_SCREENS.
    bool effectiveShapeAntiAlias() const;
    bool effectiveFontAntiAlias() const;
    /// The duration of the splash screen in seconds, up to 65.535; 0 for no splash screen. It is a setting of
    /// the whole setup, not of a page.
    double splashDuration() const;
    void setSplashDuration(double seconds);

    /// Deletes all gauges in an undo step called `clearTitle`.
    void clear();
    quor::String clearTitle() const;

    /// Returns the properties of the page. They are made at the first call, and then kept up to date.
    Properties& properties();

  private:
    friend class Screen;

    void setNumber(uint16_t newId);
    void loadSettings();
    bool inheritedSwitch(uint16_t vid, bool fallback) const;
    const GaugeType& gaugeType(uint16_t code) const override;
    void onGaugeChanged(Gauge& gauge) override;
    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;

    Screen& owner;
    uint16_t id;
    const quor::RCPtr<SetupItem> pageItem;
    GaugeDefaults settings;
    std::unique_ptr<GaugeModel> gauges;
    std::unique_ptr<SetupUndoTarget> undoTarget;
    std::unique_ptr<Properties> propertySet;
    int changes = 0;
    bool isChanged = false;
    bool hasStaleProperties = false;
    std::pair<bool, bool> toldAntiAliasing; // the last known settings for shapes and fonts
};

/// Changes the number that an unchanged new page shows.
void relabelDefaultPage(const SetupItemAdaptor& page, uint16_t number);
