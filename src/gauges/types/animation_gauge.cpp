/*
 * Stores a GIF in the gauge's item, as raw bytes next to the path it came from, and draws one
 * frame of it at a time. A chosen file is decoded first and then written to the item, and the
 * gauge takes its animation back from there by reloading. The gauge has the size of the GIF as
 * soon as there are frames. Whether the preview plays is kept in the object alone and isn't
 * written to the item.
 */
#include "gauges/types/animation_gauge.h"

#include <wx/filedlg.h>

#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/dialogs/file_name_property.h"

using quor::translate;

void AnimationGauge::setAnimationFile(const quor::String& path) {
    if (!mayWrite()) return;
    // Decoding into a local object lets an unusable file throw before the item or the current
    // animation has changed.
    GifFrames chosen;
    if (!chosen.load(quor::readFileBytes(path)))
        throw quor::Exception(translate("Could not load animation from file %0").arg(path));
    if (chosen.frameCount() == 0)
        throw quor::Exception(translate("Animation does not contain any frames (%0)").arg(path));
    const GaugeChangeScope change(*this);
    item()->changeString(VID_FILE_NAME, path);
    item()->insertData(chosen.bytes());
    reloadFromItem();
    updateDisplayName();
}

void AnimationGauge::setPreviewEnabled(bool isOn) {
    // `std::exchange` stores the new state and returns the old one, so setting the same state
    // again causes no repaint.
    if (std::exchange(isPlaying, isOn) != isOn) invalidate();
}

void AnimationGauge::add(const wxRect& rect) {
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y, width, height);
    if (displayType().hasGifRepeatCount) writeValues(repeatCount);
}

void AnimationGauge::load() {
    loadCommon();
    loadValues(repeatCount);
    const auto stored = item()->getBytes(VID_DATA);
    // The stored size limits the view: 1000 bytes with a size of 990 give 990, and a size of 2000
    // gives all 1000. A missing size counts as 0, so the view is empty.
    const std::string_view bytes = std::string_view(stored.data(), stored.size())
                                       .substr(0, item()->getValueOr<uint32_t>(VID_DATA_SIZE, 0));
    // Each move of the gauge calls this function, too. So the animation is decoded only if it has changed.
    if (bytes != animation.bytes()) animation.load(std::string(bytes));
    // Empty bytes mean that no file has been chosen, which isn't damage; `validate` has a message
    // of its own for that.
    isDamaged = !bytes.empty() && !animation.isLoaded();
}

void AnimationGauge::recalculate() {
    // Without frames there is no size to take, so the gauge keeps the one it has and stays
    // resizable.
    if (!isResizable()) takeSize(animation.size());
}

void AnimationGauge::draw(GaugeRenderer& renderer) {
    // The frame follows from the clock's absolute time, so no start time has to be kept between
    // draws. A stopped preview shows frame 0.
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    const wxImage frame = animation.frame(
        isPlaying ? animation.frameAt(std::chrono::duration_cast<std::chrono::milliseconds>(now)) : 0);
    frame.IsOk() ? renderer.drawBitmap(frame, {0, 0}) : placeholder.draw(renderer);
}

void AnimationGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    if (isDamaged) reportError(checks, translate("Could not load animation from setup"));
    if (!animation.isLoaded()) reportError(checks, translate("Animation file has not been set"));
}

void AnimationGauge::defineProperties(GaugeProperties& rows) {
    quor::FilenamePolicy gifFile;
    gifFile.title = translate("Select Animation File");
    gifFile.wildcard = translate("Animation Files (*.gif)|*.gif");
    gifFile.defaultExtension = translate("gif");
    gifFile.initialPath = animationFile();
    gifFile.dialogStyle = wxFD_OPEN | wxFD_FILE_MUST_EXIST;

    rows.addNames();
    rows.add("gauge/animationFile", &AnimationGauge::animationFile, &AnimationGauge::setAnimationFile,
             gifFile);
    rows.addPosition();
    rows.addVisibility();
    rows.add({"gauge/AnimationGauge/enablePreview", GaugeCategory::Preview},
             &AnimationGauge::isPreviewEnabled, &AnimationGauge::setPreviewEnabled,
             quor::BoolPropertyPolicy());
    if (displayType().hasGifRepeatCount) {
        rows.add({"gauge/AnimationGauge/repeatCount", GaugeCategory::Parameters}, repeatCount,
                 quor::UnsignedIntPolicy());
    }
}
