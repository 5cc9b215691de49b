#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/base/guarded_object.h"
#include "gauges/gauge_change_scope.h"
#include "gauges/gauge_edges.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"
#include "setup/store/vid_property.h"

class Channel;
class GaugeColourController;
class GaugeFormatText;
class GaugeGroup;
class GaugeModel;
class GaugeProperties;
class GaugeRenderer;
class Properties;
class SetupCheckModel;
struct DisplayTypeInfo;
struct GaugeDefaults;
struct GaugeFont;
struct GaugeType;

using GaugeList = std::vector<std::shared_ptr<Gauge>>;

/// A gauge, or another element that stands on a page of the display. It keeps copies of its item's values,
/// and loads them again whenever the item changes.
///
/// Each type has a derived class with the constructor parameters of `Gauge`, and a row in
/// gauges/types/gauge_types.cpp. The class overrides `add`, `load`, `draw` and `defineProperties`. Lengths
/// are pixels of the display. Use a gauge on its setup's thread only.
class Gauge : public std::enable_shared_from_this<Gauge>,
              public quor::GuardedObject,
              private SetupNodeListener {
  public:
    /// Reads nothing from the item yet: the model calls `reloadFromItem` or `addToSetup` next.
    Gauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);
    ~Gauge() override;

    /// False once the item was removed, or the model has released the gauge. The gauge can't be changed then.
    bool isValid() const { return owner && (!gaugeItem || gaugeItem->isValid()); }
    /// Null for the root of a page.
    const quor::RCPtr<SetupItem>& item() const { return gaugeItem; }
    /// These functions throw quor::ObjectExpiredException once the model has released the gauge.
    GaugeModel& model() const;
    Setup& getSetup() const;
    const DisplayTypeInfo& displayType() const;
    const GaugeDefaults& pageDefaults() const;

    // What it is

    /// The type's number, such as GAUGE_VALUE.
    uint16_t typeNumber() const { return typeCode; }
    const GaugeType& type() const;
    const quor::String& name() const { return gaugeName; }
    /// True if the user gives the name. Otherwise the name is made of the type and the input.
    virtual bool isUserNamed() const { return isOnAllScreens; }
    /// An empty text restores the generated name.
    void setName(const quor::String& text);
    /// A second name that the user may give; usually empty.
    const quor::String& displayName() const { return givenName.value(); }
    void setDisplayName(const quor::String& text) { setValue(givenName, text); }
    /// Generates the name again and stores it, unless the user has given it.
    void updateDisplayName();

    // Where it stands in the tree

    /// Null for the root, and for a gauge that isn't in the tree any more.
    GaugeGroup* parent() const { return parentGroup; }
    /// The position among the parent's children. The first child is at the back.
    int row() const { return place; }
    /// The position in the order in which the whole page is drawn.
    int depthOrder() const { return depth; }
    virtual GaugeGroup* asGroup() { return nullptr; }

    // The position on the display.

    /// Returns the position as the item stores it. For some types, its x isn't the left edge.
    wxPoint position() const { return {x.value(), y.value()}; }
    wxSize size() const { return {width.value(), height.value()}; }
    wxPoint drawOrigin() const { return {x.value() + anchorOffsetX(width.value()), y.value()}; }
    wxRect boundingRect() const { return {drawOrigin(), size()}; }
    /// True if a click at this point hits the gauge.
    virtual bool isAt(wxPoint point) const { return boundingRect().Contains(point); }
    /// True if the edges can be dragged. False for a gauge that is always as large as its content.
    virtual bool isResizable() const { return true; }
    /// The size of a new gauge.
    virtual wxSize defaultSize() const { return {30, 30}; }
    /// Returns the nearest move that keeps the gauge inside the display.
    virtual wxPoint constrainMove(wxPoint delta) const;
    virtual void moveBy(wxPoint delta);
    /// Makes `rect` the bounding rectangle, as far as the type and the display allow. A gauge that keeps its
    /// shape follows the dragged edges.
    virtual void setRect(const wxRect& rect, GaugeEdges dragged = {});
    void setWidth(int newWidth) { setLength({newWidth, height.value()}, GaugeEdge::Right); }
    void setHeight(int newHeight) { setLength({width.value(), newHeight}, GaugeEdge::Bottom); }

    /// True if the display shows the gauge. A visibility input takes precedence.
    bool isVisible() const { return visible.value(); }
    void setVisible(bool isOn) { setValue(visible, isOn); }

    // Inputs are identified by the numbers of their references.

    /// Returns the channel behind an input and its filters; null if there is none.
    SetupChannel* inputChannel(uint16_t reference) const;
    bool hasInput(uint16_t reference) const { return inputChannel(reference); }
    /// True if the input refers to a channel, even to one that is missing.
    bool namesInput(uint16_t reference) const;
    /// Changes the channel of an input. The input's filters stay.
    virtual void setInput(uint16_t reference, Channel* channel);
    static constexpr uint16_t mainInput() { return inputRef; }
    SetupChannel* mainInputChannel() const { return inputChannel(inputRef); }
    /// Sets the main input, and updates the generated name.
    virtual void setInputChannel(Channel* channel);

    // Drawing

    /// Draws the gauge. The renderer's origin is at `drawOrigin`. This must not write to the setup.
    virtual void draw(GaugeRenderer& renderer) = 0;
    /// Draws what only the editor shows, above all gauges.
    virtual void drawOverlay(GaugeRenderer&) {}
    /// True if the editor draws the gauge in another way while it is selected.
    virtual bool showsSelection() const { return false; }
    /// True if the gauge's looks change with time.
    virtual bool isAnimated() const;
    /// Empty if the setting of the page applies.
    std::optional<bool> antiAliasing() const { return isSmooth; }
    void setAntiAliasing(std::optional<bool> isEnabled);
    /// Redraws the gauge and refreshes its properties.
    void invalidate();

    // Editing

    /// Returns the properties, which are created at the first call.
    Properties& properties();
    bool hasProperties() const { return bool(propertySet); }
    /// Deletes the properties. Call this after reading those of many gauges, since they take a lot of memory.
    void dropProperties();
    /// Defines the properties again when the setup's update ends. Call this whenever a value changes on which
    /// the rows depend.
    void queuePropertyRebuild();
    /// True if the display supports a colour source and warnings for this type.
    virtual bool hasColourController() const;
    GaugeColourController& colourController();
    /// Reports problems of the gauge, and moves it into the display. Overrides call this function, too.
    virtual void validate(SetupCheckModel& checks);

    /// False while the page is loading, and during undo and redo. Edits then change only the gauge's copies
    /// of the values.
    bool mayWrite() const;
    /// Sets a value in the gauge's copy and in the item. Returns false if the gauge has the value already.
    template <uint16_t vid, class Value, class Stored>
    bool setValue(VidProperty<vid, Value, Stored>& field, const std::type_identity_t<Value>& wanted) {
        if (!isValid() || field.value() == wanted) return false;
        const GaugeChangeScope change(*this);
        field.assign(wanted);
        writeValues(field);
        return true;
    }
    /// Writes copies into the item.
    template <class... Fields>
    void writeValues(const Fields&... fields) {
        if (!mayWrite()) return;
        const GaugeChangeScope change(*this);
        (fields.store(*gaugeItem), ...);
    }
    /// Reads copies from the item. Values that the item lacks get their defaults.
    template <class... Fields>
    void loadValues(Fields&... fields) const {
        (fields.load(*gaugeItem), ...);
    }
    /// Sets a format. Returns true if the format has changed. Throws quor::PropertyError if the text is no
    /// format.
    bool setFormat(GaugeFormatText& current, const quor::String& text);
    /// Writes a font into `holder`, which is the gauge's item or one below it. Returns false if the font is
    /// invalid or hasn't changed.
    bool setFontKeepingPosition(GaugeFont& current, const GaugeFont& font, SetupItem& holder);

    /// Calls `load` and `recalculate`.
    void reloadFromItem();
    /// Calls `add` and `recalculate`, and stores the size.
    void addToSetup(const wxRect& rect);

  protected:
    /// Writes a new gauge into its item: `writeIdentity`, the position, and the type's values.
    virtual void add(const wxRect& rect) = 0;
    /// Calls `loadCommon` and reads the type's values. The colour controller is loaded separately.
    virtual void load() = 0;
    /// Computes everything that depends on the gauge's values.
    virtual void recalculate() {}
    /// Adds the gauge's properties: by default, the names and the position. Overrides may call this function
    /// first.
    virtual void defineProperties(GaugeProperties& rows);
    /// Returns the text after the type in the generated name: the name of the main input.
    virtual quor::String inputText() const;
    /// Returns the distance from `x` to the left edge.
    virtual int anchorOffsetX(int /*width*/) const { return 0; }
    /// Takes colours and fonts from `pageDefaults`.
    virtual void takePageDefaults() {}

    /// Writes the type and the name.
    void writeIdentity();
    /// Sets the name to the first of "Bar", "Bar1", "Bar2" and so on that is free on the page.
    void makeUniqueName(const quor::String& base);
    /// Reads the names, the position, the size, the visibility and the anti-aliasing.
    void loadCommon();
    /// True while `add` or `load` is running, or the `recalculate` after them.
    bool isBusy() const { return busy; }
    /// True if `load` may update an item of an older program. The update needs its own SetupUndoScope.
    bool mayUpgrade() const;
    /// Returns an entry of the list that the gauge keeps below its item; null past the end.
    quor::RCPtr<SetupItem> subItem(uint32_t index) const { return gaugeItem->itemAt(TID_GROUP, index); }

    // These change only the copies. They return true if the values were different.

    bool setPosition(wxPoint newPosition);
    bool setSize(wxSize newSize);
    bool setGeometry(const wxRect& rect);

    /// The values of the item that hold the size.
    enum class SizeValues { WidthAndHeight, Height, None };
    virtual SizeValues sizeValues() const { return SizeValues::WidthAndHeight; }
    /// Fits a size to the type's fixed shape. The width decides with wxHORIZONTAL, the height with
    /// wxVERTICAL, and either one with wxBOTH.
    virtual wxSize shapedSize(wxSize wanted, wxOrientation /*leading*/) const { return wanted; }
    /// Returns the nearest position at which the gauge is inside the display.
    virtual wxPoint constrainToDisplay(wxPoint wanted, wxSize wantedSize) const;
    wxSize clampSizeToDisplay(wxSize wanted) const;
    /// These two functions fit the gauge into the display, and store what has changed.
    void applyPositionLimits();
    void applySizeLimits();
    /// Sets and stores the size of a gauge that is as large as its picture.
    void takeSize(wxSize newSize);
    bool storePositionIfChanged();
    bool storeSizeIfChanged();
    void storeSize();
    void notifyParentGeometry();

    /// Returns the colour from the colour source or a warning, if there is one. The gauge's values range from
    /// `start` to `end`.
    std::optional<quor::ColourRgba> controlledColour(double start = 0, double end = 100, uint8_t alpha = 255);
    quor::ColourRgba applyColourController(quor::ColourRgba own, double start = 0, double end = 100) {
        return controlledColour(start, end, own.alpha).value_or(own);
    }

    /// These three functions put the names of the page and the gauge in front of the text.
    void reportInfo(SetupCheckModel& checks, const quor::String& text) const;
    void reportWarning(SetupCheckModel& checks, const quor::String& text) const;
    void reportError(SetupCheckModel& checks, const quor::String& text) const;
    /// Reports that the main input is a time.
    void reportTimeInput(SetupCheckModel& checks, const quor::String& text) const;
    /// Warns if no main input was ever chosen.
    void validateInput(SetupCheckModel& checks) const;

    VidProperty<VID_POSX, int16_t> x;
    VidProperty<VID_POSY, int16_t> y;
    VidProperty<VID_SIZEX, int16_t, uint16_t> width{30};
    VidProperty<VID_SIZEY, int16_t, uint16_t> height{30};
    VidProperty<VID_VISIBLE, bool> visible{true};

    static constexpr uint16_t inputRef = RID_CHANNEL;
    uint16_t typeCode; ///< a class that serves two types may change it

  private:
    friend class GaugeGroup;
    friend class GaugeModel;
    struct PropertySet;

    void onNodeEvent(const SetupNodeEvent& event) override;
    /// Disconnects the gauge from its model and its setup.
    void retire();
    void refreshProperties();
    /// Makes the next call of `properties` define them again.
    void outdateProperties();

    bool isNamedAfterInput() const;
    quor::String defaultName() const;
    quor::String messageText(const quor::String& text) const;
    wxSize storedSize() const;
    void assignSize(wxSize newSize);
    void setLength(wxSize newSize, GaugeEdge edge);
    wxRect shapedRect(const wxRect& wanted, GaugeEdges dragged) const;

    const bool isOnAllScreens;
    GaugeModel* owner; // null once the model has released the gauge
    const quor::RCPtr<SetupItem> gaugeItem;
    quor::String gaugeName;
    VidProperty<VID_DISPLAY_NAME, quor::String> givenName;
    std::optional<bool> isSmooth;
    bool busy = false;

    GaugeGroup* parentGroup = nullptr;
    int place = 0;
    int depth = 0;

    // Valid while the setup's change count is `inputCacheStamp`.
    mutable std::map<uint16_t, quor::GuardedPtr<SetupChannel>> inputCache;
    mutable uint64_t inputCacheStamp = 0;
    std::unique_ptr<GaugeColourController> controller; // null until it is needed
    std::unique_ptr<PropertySet> propertySet;
};

/// Returns the rectangle around all gauges; empty if there are none.
wxRect unionRect(std::span<const std::shared_ptr<Gauge>> gauges);
