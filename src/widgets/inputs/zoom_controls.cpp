/*
 * Keeps a fit button, a percentage field, two step buttons and a slider in agreement with the zoom
 * of one target. Input from the controls goes to the target through `setZoomPercent` or `setFit`,
 * and `updateControls` then reads the target back. The controls therefore show what the target has
 * accepted, and not what was asked for.
 */
#include "widgets/inputs/zoom_controls.h"

#include <algorithm>
#include <cmath>

#include "framework/base/numbers.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/toggle_button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/slider.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace qwx {

namespace {

constexpr double leastZoomPercent = 10, greatestZoomPercent = 1600;
/// The slider is logarithmic, and has the range from 10 % to 1000 %.
constexpr double sliderFirstDecade = 1, sliderDecades = 2;

int wholePercent(double percent) {
    // The limit keeps a huge zoom within the range of `int`. 66.7 becomes 67.
    return static_cast<int>(std::lround(std::min(percent, 1e6)));
}

} // namespace

ZoomControls::ZoomControls(wxWindow* parent, const std::string& helpGroup) : Panel(parent) {
    fitButton = new ToggleButton(this, FindThemedPng("fit-bounds"));
    text = new TextEdit(this, "100%");
    auto* const smaller = new Button(this, FindThemedPng("zoom-out"), {}, wxBORDER_NONE);
    slider = new Slider(this);
    auto* const larger = new Button(this, FindThemedPng("zoom-in"), {}, wxBORDER_NONE);
    quor::AssignHelpId(helpGroup + "/ZoomFit", fitButton);
    quor::AssignHelpId(helpGroup + "/ZoomText", text);
    quor::AssignHelpId(helpGroup + "/ZoomOut", smaller);
    quor::AssignHelpId(helpGroup + "/ZoomSlider", slider);
    quor::AssignHelpId(helpGroup + "/ZoomIn", larger);

    // Leaves room for five digits, so the field needn't grow with the zoom.
    text->SetMinSize(text->GetSizeFromText(L"99999%"));
    slider->SetMinSize({120, wxDefaultCoord});
    auto row = SizerChain::horizontal(2);
    for (wxWindow* const each : std::initializer_list<wxWindow*>{fitButton, text, smaller, slider, larger})
        row.add(each, each == slider ? 1 : 0, wxALIGN_CENTRE_VERTICAL);
    SetSizer(row.build());
    updateControls();

    fitButton->toggled.connect(this, &ZoomControls::setFit);
    text->committed.connect(this, &ZoomControls::takeText);
    smaller->clicked.connect(this, &ZoomControls::zoomOut);
    larger->clicked.connect(this, &ZoomControls::zoomIn);
    // The middle position 0.5 gives 10 to the power of 2, which is 100 %, and the right end gives
    // 1000 %.
    slider->positionChanged.connect(this, [this](double position) {
        isSliding = true; // otherwise rounding to whole percents would move the slider's handle back
        setZoomPercent(wholePercent(std::pow(10, sliderFirstDecade + position * sliderDecades)));
        isSliding = false;
    });
}

void ZoomControls::setTarget(ZoomControlsTarget* newTarget) {
    target = newTarget;
    updateControls();
}

void ZoomControls::updateControls() {
    const int percent = zoomPercent();
    fitButton->SetValue(target && target->isFit());
    text->setText(quor::formatInteger(percent) + "%");
    // 100 % gives (2 - 1) / 2 = 0.5. 1600 % gives about 1.1, which is limited to the right end
    // below. The lower limit of 1 avoids the logarithm of 0.
    const double position = (std::log10(std::max(percent, 1)) - sliderFirstDecade) / sliderDecades;
    if (!isSliding) slider->setPosition(std::clamp(position, 0.0, 1.0));
}

int ZoomControls::zoomPercent() const {
    return target ? wholePercent(target->zoom() * 100) : 100;
}

void ZoomControls::setZoomPercent(double percent) {
    // `std::clamp` would let a NaN through to the target, so it is dropped here.
    if (target && !std::isnan(percent))
        target->setZoom(std::clamp(percent, leastZoomPercent, greatestZoomPercent) / 100);
    // Needed even if the zoom stays the same: after typing 5000 the field must show 1600%.
    updateControls();
}

void ZoomControls::zoomIn() {
    const int percent = zoomPercent();
    // Steps are 10 below 100 % and 50 from there on, so 90 leads to 100, and 100 to 150.
    setZoomPercent(percent + (percent < 100 ? 10 : 50));
}

void ZoomControls::zoomOut() {
    const int percent = zoomPercent();
    // The limit is 150 here, so that 150 leads back to 100. A step below 10 % is stopped by
    // `setZoomPercent`.
    setZoomPercent(percent - (percent < 150 ? 10 : 50));
}

void ZoomControls::takeText(const quor::String& typed) {
    // The percent sign is optional, as `BeforeFirst` returns the whole text without one. "125 %"
    // gives 125.
    const std::optional<double> percent =
        quor::stringToDouble(quor::String::fromTrimmed(typed.BeforeFirst(L'%')));
    if (percent)
        setZoomPercent(*percent);
    else
        updateControls();
}

void ZoomControls::setFit(bool fit) {
    if (target) target->setFit(fit);
    updateControls();
}

} // namespace qwx
