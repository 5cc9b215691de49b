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

/// What stands on a page of the display: a live view of one item of TID_GAUGE. It keeps copies of the item's
/// values to draw with, and loads them again whenever the item, or one below it, has changed.
///
/// A type has a constructor like this one, a row in gauges/types/gauge_types.cpp, and overrides `add`,
/// `load`, `draw` and `defineProperties`. Lengths are pixels of the display. A gauge belongs to its setup's
/// thread.
class Gauge : public std::enable_shared_from_this<Gauge>,
              public quor::GuardedObject,
              private SetupNodeListener {
  public:
    /// Reads nothing: the model calls `reloadFromItem` or `addToSetup` next.
    Gauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);
    ~Gauge() override;

    /// False once its item was removed, or its model has let it go. Nothing can be changed any more then.
    bool isValid() const { return owner && (!gaugeItem || gaugeItem->isValid()); }
    /// Null for the root of a page.
    const quor::RCPtr<SetupItem>& item() const { return gaugeItem; }
    /// These four, and `type`, throw quor::ObjectExpiredException once the model has let the gauge go.
    GaugeModel& model() const;
    Setup& getSetup() const;
    const DisplayTypeInfo& displayType() const;
    const GaugeDefaults& pageDefaults() const;

    // What it is

    /// Such as GAUGE_VALUE.
    uint16_t typeNumber() const { return typeCode; }
    const GaugeType& type() const;
    const quor::String& name() const { return gaugeName; }
    /// Whether the user gives the name. Otherwise it follows the type and the input.
    virtual bool isUserNamed() const { return isOnAllScreens; }
    /// An empty text stands for the generated name.
    void setName(const quor::String& text);
    /// What the user calls it besides; mostly empty.
    const quor::String& displayName() const { return givenName.value(); }
    void setDisplayName(const quor::String& text) { setValue(givenName, text); }
    /// Generates the name anew and stores it, unless it is the user's.
    void updateDisplayName();

    // Where it stands in the tree

    /// Null for the root, and for a gauge that has left the tree.
    GaugeGroup* parent() const { return parentGroup; }
    /// Its place among the parent's children, of which the first one is at the back.
    int row() const { return place; }
    /// Its place in the order in which the whole page is drawn.
    int depthOrder() const { return depth; }
    virtual GaugeGroup* asGroup() { return nullptr; }

    // Where it stands on the display. These edits keep it inside, unless the setup is in a batch.

    /// As the item holds it: for some types that isn't the left edge.
    wxPoint position() const { return {x.value(), y.value()}; }
    wxSize size() const { return {width.value(), height.value()}; }
    wxPoint drawOrigin() const { return {x.value() + anchorOffsetX(width.value()), y.value()}; }
    wxRect boundingRect() const { return {drawOrigin(), size()}; }
    /// Whether a click there means it: also on what it shows beyond its bounds.
    virtual bool isAt(wxPoint point) const { return boundingRect().Contains(point); }
    /// Whether its edges can be dragged: not those of a gauge that is as large as its content.
    virtual bool isResizable() const { return true; }
    /// For a gauge that the user has just put on a page, and for an item without a size.
    virtual wxSize defaultSize() const { return {30, 30}; }
    /// As much of a move as keeps it inside the display.
    virtual wxPoint constrainMove(wxPoint delta) const;
    virtual void moveBy(wxPoint delta);
    /// Makes this its bounding rectangle, as far as its type and the display allow. One that keeps a shape
    /// follows the dragged edges, and the edges opposite to them stay.
    virtual void setRect(const wxRect& rect, GaugeEdges dragged = {});
    void setWidth(int newWidth) { setLength({newWidth, height.value()}, GaugeEdge::Right); }
    void setHeight(int newHeight) { setLength({width.value(), newHeight}, GaugeEdge::Bottom); }

    /// Whether the display shows it while it has no input for that.
    bool isVisible() const { return visible.value(); }
    void setVisible(bool isOn) { setValue(visible, isOn); }

    // Inputs, by the numbers of their references

    /// The channel behind an input and its filters; null without one.
    SetupChannel* inputChannel(uint16_t reference) const;
    bool hasInput(uint16_t reference) const { return inputChannel(reference); }
    /// Also for one that is missing: who looks at it sees, and can change, what goes with it.
    bool namesInput(uint16_t reference) const;
    /// Filters stay.
    virtual void setInput(uint16_t reference, Channel* channel);
    static constexpr uint16_t mainInput() { return inputRef; }
    SetupChannel* mainInputChannel() const { return inputChannel(inputRef); }
    /// Sets the main input, which the name follows.
    virtual void setInputChannel(Channel* channel);

    // Drawing

    /// The renderer's origin is at `drawOrigin`. Drawing never writes to the setup.
    virtual void draw(GaugeRenderer& renderer) = 0;
    /// What only the editor shows, above all gauges.
    virtual void drawOverlay(GaugeRenderer&) {}
    /// Whether the editor draws it in another way while it is selected.
    virtual bool showsSelection() const { return false; }
    /// Whether it may look different when it is drawn again a little later.
    virtual bool isAnimated() const;
    /// Nothing where the page decides.
    std::optional<bool> antiAliasing() const { return isSmooth; }
    void setAntiAliasing(std::optional<bool> isEnabled);
    /// Has it drawn again and its properties read again: now, or when the setup's update ends.
    void invalidate();

    // Editing

    /// Made when it is first asked for, and kept. It is empty once the gauge isn't valid. Its
    /// tree's `rebuilt` tells of other rows.
    Properties& properties();
    bool hasProperties() const { return bool(propertySet); }
    /// For who has asked thousands of gauges: theirs take more memory than all else. They expire.
    void dropProperties();
    /// Has the properties defined anew when the update ends. A type whose rows depend on a value calls this
    /// whenever that value changes, also in `load`.
    void queuePropertyRebuild();
    /// Whether the display offers a colour source and warnings for this type.
    virtual bool hasColourController() const;
    GaugeColourController& colourController();
    /// Reports what is wrong, and moves a gauge into the display. Overrides call this one first.
    virtual void validate(SetupCheckModel& checks);

    /// Whether the item may be written now: not while the page is loaded, nor after an undo or a redo. All
    /// operations here ask, and change only the gauge's copies then.
    bool mayWrite() const;
    /// Gives a copy and the item a new value, as far as the copy's constraint allows, in a GaugeChangeScope.
    /// False, and nothing happens, when the copy has that value.
    template <uint16_t vid, class Value, class Stored>
    bool setValue(VidProperty<vid, Value, Stored>& field, const std::type_identity_t<Value>& wanted) {
        if (!isValid() || field.value() == wanted) return false;
        const GaugeChangeScope change(*this);
        field.assign(wanted);
        writeValues(field);
        return true;
    }
    /// Writes copies into the item in this order, also those that have their default: for `add`.
    template <class... Fields>
    void writeValues(const Fields&... fields) {
        if (!mayWrite()) return;
        const GaugeChangeScope change(*this);
        (fields.store(*gaugeItem), ...);
    }
    /// For `load`. What the item lacks takes its default; no constraint applies.
    template <class... Fields>
    void loadValues(Fields&... fields) const {
        (fields.load(*gaugeItem), ...);
    }
    /// Throws quor::PropertyError for a text that is no format. Whether it was another one.
    bool setFormat(GaugeFormatText& current, const quor::String& text);
    /// Writes a font into `holder`, which is the gauge's item or one below it. When only the offsets of the
    /// gauge's own font change, the gauge moves against them. False for an invalid or an equal font.
    bool setFontKeepingPosition(GaugeFont& current, const GaugeFont& font, SetupItem& holder);

    /// Calls `load` and `recalculate`.
    void reloadFromItem();
    /// Calls `add` and `recalculate`, and stores the size.
    void addToSetup(const wxRect& rect);

  protected:
    /// Writes a new gauge into its item: `writeIdentity`, the position, and the type's values.
    virtual void add(const wxRect& rect) = 0;
    /// Calls `loadCommon` and reads the type's values. The colour controller is loaded by itself.
    virtual void load() = 0;
    /// Works out what follows from the values.
    virtual void recalculate() {}
    /// Adds the names and the position. Overrides call this one first.
    virtual void defineProperties(GaugeProperties& rows);
    /// What stands behind the type in the generated name: the main input's name.
    virtual quor::String inputText() const;
    /// From `x` to the left edge.
    virtual int anchorOffsetX(int /*width*/) const { return 0; }
    /// Takes over `pageDefaults`. A type's own `add` and `load` call it.
    virtual void onPageSettingsChanged() {}

    /// Writes the type and the name.
    void writeIdentity();
    /// Takes the first of "Bar", "Bar1", "Bar2" and so on that no gauge of the page has had.
    void makeUniqueName(const quor::String& base);
    /// Reads the names, the position, the size, the visibility and the anti-aliasing.
    void loadCommon();
    /// Whether `add` or `load` is running, or the `recalculate` behind them.
    bool isBusy() const { return busy; }
    /// Whether `load` may bring the item of an older program up to date, in a step of its own. Unlike
    /// `mayWrite` it holds while the page is loaded, but not in a setup that is only looked at.
    bool mayUpgrade() const;
    /// The entry of the list that the gauge keeps below its item; null past the end.
    quor::RCPtr<SetupItem> subItem(uint32_t index) const { return gaugeItem->itemAt(TID_GROUP, index); }

    // These change the copies alone, through their constraints, and answer whether they were different.

    bool setPosition(wxPoint newPosition);
    bool setSize(wxSize newSize);
    bool setGeometry(const wxRect& rect);

    /// The values of the item that hold the size.
    enum class SizeValues { WidthAndHeight, Height, None };
    virtual SizeValues sizeValues() const { return SizeValues::WidthAndHeight; }
    /// For a type that keeps a shape: the size in which it has the width of another one (wxHORIZONTAL), its
    /// height (wxVERTICAL), or whichever leads (wxBOTH).
    virtual wxSize shapedSize(wxSize wanted, wxOrientation /*leading*/) const { return wanted; }
    /// The nearest position at which it is inside. Where it is larger than the display, it stays.
    virtual wxPoint constrainToDisplay(wxPoint wanted, wxSize wantedSize) const;
    wxSize clampSizeToDisplay(wxSize wanted) const;
    /// Both fit the gauge into the display, store what has changed, and tell the parent.
    void applyPositionLimits();
    void applySizeLimits();
    /// For a type that is as large as its picture: takes a size, stores it, and stays inside the display.
    void takeSize(wxSize newSize);
    bool storePositionIfChanged();
    bool storeSizeIfChanged();
    void storeSize();
    void notifyParentGeometry();

    /// The colour that the colour source or a warning gives the gauge now, if any does. The numbers are the
    /// gauge's range, which a colour map may span. The alpha is for a source without a map.
    std::optional<quor::ColourRgba> controlledColour(double start = 0, double end = 100, uint8_t alpha = 255);
    quor::ColourRgba applyColourController(quor::ColourRgba own, double start = 0, double end = 100) {
        return controlledColour(start, end, own.alpha).value_or(own);
    }

    /// All three put the names of page and gauge in front of the text.
    void reportInfo(SetupCheckModel& checks, const quor::String& text) const;
    void reportWarning(SetupCheckModel& checks, const quor::String& text) const;
    void reportError(SetupCheckModel& checks, const quor::String& text) const;
    /// An error about a main input that is a time. It names no page and no gauge, and has advice for lap
    /// times.
    void reportTimeInput(SetupCheckModel& checks, const quor::String& text) const;
    /// Warns of a missing main input.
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
    /// Lets go of the model and the setup.
    void retire();
    void refreshProperties();
    /// The next call of `properties` defines them anew.
    void outdateProperties();

    quor::String defaultName() const;
    quor::String messageText(const quor::String& text) const;
    wxSize storedSize() const;
    void assignSize(wxSize newSize);
    void setLength(wxSize newSize, GaugeEdge edge);
    wxRect shapedRect(const wxRect& wanted, GaugeEdges dragged) const;

    const bool isOnAllScreens;
    GaugeModel* owner; // null once it has let the gauge go
    const quor::RCPtr<SetupItem> gaugeItem;
    quor::String gaugeName;
    VidProperty<VID_DISPLAY_NAME, quor::String> givenName;
    std::optional<bool> isSmooth;
    bool busy = false;

    GaugeGroup* parentGroup = nullptr;
    int place = 0;
    int depth = 0;

    mutable std::map<uint16_t, quor::GuardedPtr<SetupChannel>> inputCache; // as it was at the change count
    mutable uint64_t inputCacheStamp = 0;
    std::unique_ptr<GaugeColourController> controller; // once somebody has asked for it
    std::unique_ptr<PropertySet> propertySet;
};

/// Around the bounding rectangles of all gauges; empty for none.
wxRect unionRect(std::span<const std::shared_ptr<Gauge>> gauges);
