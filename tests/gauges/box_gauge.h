#pragma once

#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/gauge_setup.h"

/// A simple gauge: a box with a colour, and with all properties that types share. As a text gauge it is
/// centred on its position, as a round tacho it is square, and as a camera it fails to load.
class BoxGauge : public Gauge {
  public:
    using Gauge::Gauge;

    void draw(GaugeRenderer& renderer) override {
        renderer.setBrush(fill.value());
        renderer.setPen({255, 255, 255});
        renderer.drawRectangle(wxRect(size()));
    }
    quor::ColourRgba shownColour() { return applyColourController(fill.value()); }

    VidProperty<VID_FILL_RGB, quor::ColourRgba> fill;

  private:
    void add(const wxRect& rect) override {
        makeUniqueName("Box");
        writeIdentity();
        setGeometry(rect);
        writeValues(x, y, fill);
    }
    void load() override {
        if (typeCode == GAUGE_CAMERA) throw quor::Exception("No picture");
        loadCommon();
        loadValues(fill);
    }
    SizeValues sizeValues() const override {
        return typeCode == GAUGE_ROUND_TACHO ? SizeValues::Height : SizeValues::WidthAndHeight;
    }
    wxSize shapedSize(wxSize wanted, wxOrientation leading) const override {
        const int side = leading == wxHORIZONTAL ? wanted.x : wanted.y;
        return typeCode == GAUGE_ROUND_TACHO ? wxSize(side, side) : wanted;
    }
    int anchorOffsetX(int boxWidth) const override { return typeCode == GAUGE_TEXT ? -boxWidth / 2 : 0; }
    void defineProperties(GaugeProperties& rows) override {
        Gauge::defineProperties(rows);
        rows.addSize();
        rows.addInput("gauge/input", inputRef);
        rows.addInputFilter();
        rows.addVisibility();
        rows.add("gauge/fillColour", fill);
        rows.addAntiAliasing();
        rows.addColourController();
    }
};

/// Creates boxes for all types in the table except groups.
class BoxModel : public GaugeModel {
  public:
    using GaugeModel::GaugeModel;

  private:
    GaugeType::Maker makerOf(uint16_t code) const override {
        if (code == GAUGE_GROUP || gaugeType(code).code == 0) return GaugeModel::makerOf(code);
        return [](GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t type) -> std::shared_ptr<Gauge> {
            return std::make_shared<BoxGauge>(model, item, type);
        };
    }
};

struct BoxSetup : BasicGaugeSetup<BoxModel> {
    using BasicGaugeSetup::BasicGaugeSetup;

    /// Adds a box with a display name, by which `outline` and `named` identify it.
    std::shared_ptr<BoxGauge> addBox(const char* name, const wxRect& rect = {10, 20, 30, 40},
                                     uint16_t code = GAUGE_SHAPE) {
        const SetupUndoScope step(*setup, "Add box");
        const auto box = addGauge<BoxGauge>(code, rect);
        box->setDisplayName(name);
        return box;
    }
    std::shared_ptr<Gauge> named(char name) const {
        for (const auto& gauge : model.allGauges())
            if (gauge->displayName().toUtf8() == std::string(1, name)) return gauge;
        return nullptr;
    }
    /// Returns the gauges with these letters as names.
    GaugeList list(std::string_view names) const {
        GaugeList gauges;
        for (const char name : names) gauges.push_back(named(name));
        return gauges;
    }
    /// Returns the tree as text, such as "A(BC)D".
    static std::string outline(const GaugeGroup& group) {
        std::string text;
        for (const auto& gauge : group.children())
            text += gauge->asGroup() ? "(" + outline(*gauge->asGroup()) + ")" : gauge->displayName().toUtf8();
        return text;
    }
    std::string outline() const { return outline(model.root()); }
};
