#include "gauges/types/camera_gauge.h"

#include "framework/base/translate.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "setup/displaytypes/display_type_info.h"

using quor::translate;

namespace {

/// Scales a length by `to / from`, rounds it, and returns at least 1.
int scaledCameraSide(int pixels, int to, int from) {
    // Adding half the divisor rounds to the nearest pixel: 101 scaled by 480 / 640 is (48480 +
    // 320) / 640 = 76. The divisor must not be 0, which callers ensure through keepsShape.
    return std::max(1, (pixels * to + from / 2) / from);
}

quor::ChoicePolicy<CameraGauge::DisplayMode> cameraModeChoices(bool hasPictureSize) {
    using enum CameraGauge::DisplayMode;
    std::vector<std::pair<quor::String, CameraGauge::DisplayMode>> choices{
        {translate("Preserve Aspect Ratio"), PreserveAspectRatio},
        {translate("Scale"), Scale},
        {translate("Crop"), Crop},
        {translate("Crop To Area"), CropToArea}};
    // This removes PreserveAspectRatio, which must therefore stay first in the list. The default
    // then becomes Scale, the same mode that displayMode falls back to.
    if (!hasPictureSize) choices.erase(choices.begin());
    return quor::ChoicePolicy<CameraGauge::DisplayMode>(choices, choices.front().second);
}

} // namespace

CameraGauge::DisplayMode CameraGauge::displayMode() const {
    if (!displayType().hasCameraDisplayModes) return DisplayMode::PreserveAspectRatio;
    // The mirror bit is removed before the conversion: 0x82 gives 2, which is Scale.
    const auto mode = DisplayMode(modeAndMirror.value() & ~mirrorBit);
    // Without a picture size there are no proportions to preserve. The fallback affects just the
    // result; the stored byte stays as it is.
    return mode == DisplayMode::PreserveAspectRatio && !hasPictureSize() ? DisplayMode::Scale : mode;
}

void CameraGauge::setDisplayMode(DisplayMode mode) {
    if (!isValid()) return;
    const int number = displayType().hasCameraDisplayModes ? uint8_t(mode) & ~mirrorBit : 0;
    // The mirror bit is carried over: 0x80 with the mode CropToArea becomes 0x83. A display
    // without modes gets the mode number 0.
    setValue(modeAndMirror, static_cast<uint8_t>((modeAndMirror.value() & mirrorBit) | number));
}

bool CameraGauge::isMirrored() const {
    return displayType().hasCameraMirroring && (modeAndMirror.value() & mirrorBit);
}

void CameraGauge::setMirrored(bool isOn) {
    if (!isValid()) return;
    // If the display can't mirror, the bit is cleared even when mirroring is requested.
    const int bit = isOn && displayType().hasCameraMirroring ? mirrorBit : 0;
    setValue(modeAndMirror, static_cast<uint8_t>((modeAndMirror.value() & ~mirrorBit) | bit));
}

// ---- Its shape

bool CameraGauge::hasPictureSize() const {
    // Both sides must be known, since each serves as a divisor in one of the two conversions
    // below.
    return displayType().cameraWidth != 0 && displayType().cameraHeight != 0;
}

wxSize CameraGauge::defaultSize() const {
    return hasPictureSize() ? wxSize(displayType().cameraWidth, displayType().cameraHeight)
                            : Gauge::defaultSize();
}

int CameraGauge::heightForWidth(int pixels) const {
    return scaledCameraSide(pixels, displayType().cameraHeight, displayType().cameraWidth);
}

int CameraGauge::widthForHeight(int pixels) const {
    return scaledCameraSide(pixels, displayType().cameraWidth, displayType().cameraHeight);
}

wxSize CameraGauge::shapedSize(wxSize wanted, wxOrientation leading) const {
    if (!keepsShape()) return wanted;
    // If the height leads, the width is derived from it, and the height then again from that
    // width. For a 640x480 camera, a height of 100 gives the width 133 and again the height 100.
    const int fitting = leading == wxVERTICAL ? widthForHeight(wanted.y) : wanted.x;
    return {fitting, heightForWidth(fitting)};
}

void CameraGauge::setRect(const wxRect& rect, GaugeEdges dragged) {
    if (!isValid()) return;
    // The scope encloses what the base class writes while resizing, so that it can be undone as
    // one step.
    const SetupUndoScope step(getSetup(), translate("Resize camera gauge"));
    Gauge::setRect(rect, dragged);
}

void CameraGauge::recalculate() {
    if (!keepsShape()) return;
    const int screenHeight = displayType().height;
    int fitting = clampSizeToDisplay(size()).x;
    // The width is limited first, then the height that follows from it. With a 640x480 camera on a
    // 320x200 screen, the width 320 would need the height 240, so the width becomes 267 and the
    // height 200.
    if (heightForWidth(fitting) > screenHeight) fitting = widthForHeight(screenHeight);
    // A gauge that may not be written still gets the right size in the editor, but nothing is
    // stored and no undo step is opened.
    if (!setSize({fitting, heightForWidth(fitting)}) || !mayWrite()) return;
    const SetupUndoScope step(getSetup(), translate("Fix camera gauge aspect ratio"));
    storeSizeIfChanged();
}

// ---- The rest

void CameraGauge::add(const wxRect& rect) {
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y);
}

void CameraGauge::load() {
    loadCommon();
    loadValues(modeAndMirror, cropLeft, cropTop, cropRight, cropBottom);
}

quor::String CameraGauge::inputText() const {
    return translate("Camera");
}

void CameraGauge::draw(GaugeRenderer& renderer) {
    renderer.setBrush({127, 127, 127});
    renderer.setPen({255, 255, 255});
    renderer.drawRectangle(wxRect(size()));
    const wxRect clip = renderer.clip();
    // The clip leaves out the one-pixel border, so the icon can't cover it in a small gauge.
    // Intersecting with the previous clip keeps the drawing inside the area that the caller
    // allowed.
    renderer.setClip(renderer.toBitmap(wxRect(size())).Deflate(1).Intersect(clip));
    renderer.drawBitmap(icon.whiteImage(), {5, 5});
    renderer.setClip(clip);
}

void CameraGauge::defineProperties(GaugeProperties& rows) {
    const auto cropsToArea = [this] { return displayMode() == DisplayMode::CropToArea; };
    Gauge::defineProperties(rows);
    rows.addWidth();
    // While the shape is kept, the width decides the height, so this row is locked. A display
    // without modes leaves it enabled, although displayMode returns PreserveAspectRatio there.
    rows.addHeight().setEnabledWhen(
        rows.when([this] { return !displayType().hasCameraDisplayModes || !keepsShape(); }));
    rows.addVisibility();
    if (displayType().hasCameraDisplayModes) {
        rows.add("gauge/cameraDisplayMode", &CameraGauge::displayMode, &CameraGauge::setDisplayMode,
                 cameraModeChoices(hasPictureSize()));
    }
    if (displayType().hasCameraMirroring) {
        rows.add("gauge/cameraMirror", &CameraGauge::isMirrored, &CameraGauge::setMirrored,
                 quor::BoolPropertyPolicy())
            .setEnabledWhen(rows.when(std::not_fn(cropsToArea)));
    }
    if (!displayType().hasCameraDisplayModes) return;
    // Changing the mode doesn't touch these four values, so they are still there when CropToArea
    // is chosen again.
    rows.add("gauge/cameraCropLeft", cropLeft).setEnabledWhen(rows.when(cropsToArea));
    rows.add("gauge/cameraCropTop", cropTop).setEnabledWhen(rows.when(cropsToArea));
    rows.add("gauge/cameraCropRight", cropRight).setEnabledWhen(rows.when(cropsToArea));
    rows.add("gauge/cameraCropBottom", cropBottom).setEnabledWhen(rows.when(cropsToArea));
}
