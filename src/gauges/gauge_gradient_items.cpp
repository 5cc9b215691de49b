/*
 * Loads and stores the gradients of a gauge through findGradientItem(), which looks up a child
 * item by its fill type. Loading starts from a default gradient and fills it from the item, and
 * then from a shared preset if one is used. Writing updates the field first and then brings the
 * item in line with it.
 */
#include "gauges/gauge_gradient_items.h"

#include "gauges/gauge.h"
#include "gauges/gauge_features.h"
#include "setup/store/setup_item_adaptor.h"

quor::RCPtr<SetupItem> findGradientItem(const SetupItem& gauge, ColourGradient::FillType type) {
    if (gauge.itemCount(TID_COLOUR_GRADIENT) == 0) return nullptr;
    return gauge.findLocal<ColourGradient::FillType>(TID_COLOUR_GRADIENT, VID_GRADIENT_TYPE, type);
}

ColourGradient loadGaugeGradient(const SetupItem& gauge, ColourGradient::FillType type) {
    ColourGradient gradient;
    gradient.fillType = type;
    if (!isDrawn(gauge, type)) return gradient;
    if (const quor::RCPtr<SetupItem> item = findGradientItem(gauge, type)) gradient.readFromItem(item.get());
    const quor::RCPtr<SetupItem> preset = findPresetItem(gauge, gradient);
    // The preset's range replaces the gradient's own only on request, and a limit that the preset
    // lacks becomes 0 or 100.
    if (preset && gradient.usePresetRange) {
        gradient.start = preset->getValueOr<double>(VID_MIN, 0);
        gradient.end = preset->getValueOr<double>(VID_MAX, 100);
    }
    return gradient;
}

quor::RCPtr<SetupItem> findPresetItem(const SetupItem& gauge, const ColourGradient& gradient) {
    if (gradient.style != ColourGradient::Style::SharedPreset) return nullptr;
    const quor::RCPtr<SetupItem> item = findGradientItem(gauge, gradient.fillType);
    return item ? item->getReference(RID_SENSOR) : nullptr;
}

void setGaugeGradient(Gauge& gauge, ColourGradient& field, ColourGradient::FillType type,
                      ColourGradient gradient) {
    if (!gauge.mayWrite()) return;
    const GaugeChangeScope change(gauge);
    field = std::move(gradient);
    // The passed gradient may carry another fill type, but the item is looked up by this one.
    field.fillType = type;
    quor::RCPtr<SetupItem> item = findGradientItem(*gauge.item(), type);
    if (field.style == ColourGradient::Style::None) {
        if (item) item->remove();
        return;
    }
    if (!item) item = gauge.item()->appendItem(TID_COLOUR_GRADIENT);
    item->changeValueT<ColourGradient::FillType>(VID_GRADIENT_TYPE, type);
    field.writeToItem(item.get());
}
