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

/// One page of the display: its gauges, the colours and the font that new ones take, and its own properties.
/// Its `Screen` makes it, and drops it when its item is gone.
///
/// Setters write in the caller's undo step, unless they tell of one of their own.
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
    /// The display's pixels.
    wxSize screenSize() const;

    /// Grows whenever the page looks different or gets another number: pictures of it are kept by this count.
    int changeCount() const { return changes; }
    /// Counts a change and emits `Screen::pageChanged`. The page does so itself, once for all that an update
    /// of the setup has changed of it.
    void notifyChanged();

    // What it is called
    /// "Splash Screen"; empty for an ordinary page.
    quor::String typeName() const;
    /// The same, or "3" for an ordinary page.
    quor::String idText() const;
    /// "3: Race" for a page with a name; else the type's name, or "Screen 3" for an ordinary page.
    quor::String displayName() const override;
    quor::String name() const;
    void setName(const quor::String& text);
    quor::String comment() const;
    /// With semicolons between them.
    quor::String tags() const;

    // What it is
    /// Whether it is predefined or no user's screen, and so can't be moved.
    bool isSpecialPage() const;
    bool isAlarmPage() const;
    bool isOnChangePage() const;
    bool isSplashPage() const;
    /// Whether it has nothing but the text with its number that new pages get.
    bool isDefaultPage() const;
    bool isEmpty() const;
    /// Whether the driver sees nothing on it, but perhaps its number.
    bool isBlank() const;
    /// Whether it is as it was made, or a blank one that nobody has given a name or events.
    bool isUnused() const;
    bool hasKeypadEvents() const;
    bool isUsed() const;
    bool isFavourite() const;
    void setFavourite(bool isMarked);
    /// The picture that a locked setup keeps of it; invalid without one.
    wxImage storedImage() const;

    // Whether the display shows it
    bool supportsEnable() const;
    bool isEnabled() const;
    /// Throws a quor::Exception unless the page supports it.
    void setEnabled(bool enable);
    /// In a step of its own. Does nothing unless the page supports it.
    void toggleEnabled();

    // How it looks
    const GaugeDefaults& defaults() const override { return settings; }
    void setColour(ColourRole role, quor::ColourRgba colour);
    void setDefaultFont(const GaugeFont& font);
    /// What the page says, else what PAGE_ALL_SCREENS says. Else shapes are jagged, and fonts are smooth.
    bool effectiveShapeAntiAlias() const;
    bool effectiveFontAntiAlias() const;
    /// In seconds, up to 65.535; 0 for no splash screen. It belongs to the setup, not to a page.
    double splashDuration() const;
    void setSplashDuration(double seconds);

    /// Deletes all gauges in a step called `clearTitle`.
    void clear();
    quor::String clearTitle() const;

    /// Made when they are first asked for, and kept up to date from then on.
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
    std::pair<bool, bool> toldAntiAliasing; // of shapes and fonts
};

/// Has an untouched page, or the copy of one, show another number.
void relabelDefaultPage(const SetupItemAdaptor& page, uint16_t number);
