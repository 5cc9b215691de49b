/*
 * Fills the editor pages of simple conversions and ties their edit field to values in the
 * channel's sensor item. A constructor builds the controls and stores a committed value through
 * write(), which gets a text for the change and a function that carries it out. refresh() goes the
 * other way, from the item to the field. Both directions do nothing while sensorItem() returns
 * null.
 */
#include "features/channels/editor/channel_editor_pages_value.h"

#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_properties.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/drag_value_controller.h"

namespace {

void layOutValue(PageControls& controls, const char* headingKey, qwx::Label* label, wxWindow* edit) {
    edit->SetMinSize({controls.widthOfColumns(1), -1});
    auto row = qwx::SizerChain::horizontal();
    row.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(edit, 1);
    controls.setContent(qwx::SizerChain::vertical().add(controls.divider(headingKey), 0, wxEXPAND).add(row));
}

} // namespace

ChannelEditorPageDifferential::ChannelEditorPageDifferential(wxWindow* parent)
    : ChannelEditorPage(parent), window(controls.number("window", 1)) {
    window->setMinimum(0);
    qwx::Label* const label = controls.label("windowLabel");
    qwx::DragValueController::create(label, window);
    layOutValue(controls, "box", label, window);
    window->valueCommitted.connect(this, [this](double seconds) {
        if (const auto sensor = sensorItem())
            write("Change period on %0", [&] { sensor->insertValueT<double>(VID_RATE, seconds); });
    });
}

void ChannelEditorPageDifferential::refresh() {
    if (const auto sensor = sensorItem())
        window->setValue(sensor->getValueOr<double>(VID_RATE, DifferentialSensorProperties().window.value()));
}

ChannelEditorPageEcuText::ChannelEditorPageEcuText(wxWindow* parent)
    : ChannelEditorPage(parent), length(controls.make<qwx::UIntEdit>("length")) {
    length->setAllowEmpty(true);
    layOutValue(controls, "divider", controls.label("lengthLabel"), length);
    length->valueCommitted.connect(this, [this](uint64_t typed) {
        // The field delivers 64 bits but VID_COUNT holds 16, so an entry such as 70000, above
        // 65535, has to pass through limited() first.
        const auto characters = PageControls::limited<uint16_t>(length, typed);
        if (const auto sensor = sensorItem())
            write("Change ECU text length on %0",
                  [&] { sensor->changeValueT<uint16_t>(VID_COUNT, characters); });
    });
}

void ChannelEditorPageEcuText::refresh() {
    if (const auto sensor = sensorItem())
        length->setValue(sensor->getValueOr<uint16_t>(VID_COUNT, EcuTextSensorProperties().length.value()));
}

ChannelEditorPageBitmask::ChannelEditorPageBitmask(wxWindow* parent)
    : ChannelEditorPage(parent), mask(controls.make<qwx::UIntEdit>("mask", 0, 16)) {
    mask->setAllowEmpty(true);
    layOutValue(controls, "box", controls.label("maskLabel"), mask);
    mask->valueCommitted.connect(this, [this](uint64_t typed) {
        const auto sensor = sensorItem();
        // An unchanged mask isn't written, so committing the same number leaves the item and its
        // stored form as they are.
        if (!sensor || typed == getSensorBitmask(*sensor)) return;
        const auto bits = PageControls::limited<uint32_t>(mask, typed);
        write("Change bit mask on %0", [&] {
            // The mask ends up in VID_LONG_BITMASK alone. The other two values are deleted in the
            // same write(), so that no second mask stays in the item.
            sensor->changeValueT<uint32_t>(VID_LONG_BITMASK, bits);
            sensor->deleteValue(VID_BITMASK);
            sensor->deleteValue(VID_BITMASK_64);
        });
    });
}

void ChannelEditorPageBitmask::refresh() {
    if (const auto sensor = sensorItem()) mask->setValue(getSensorBitmask(*sensor));
}

ChannelEditorPageIntegrator::ChannelEditorPageIntegrator(wxWindow* parent) : ChannelEditorPage(parent) {
    // A local object is enough here, because no control is used after construction.
    PageControls controls(this, "ChannelEditorPageIntegrator");
    auto content = qwx::SizerChain::vertical();
    content.add(controls.divider("box"), 0, wxEXPAND)
        .add(controls.make<qwx::IconLabel>("infoLabel", FindThemedPng("info")));
    controls.setContent(content);
}
