/*
 * Finds the page class that edits a given kind of scaling and creates the page. The table
 * `pageMakers` pairs kinds with functions, all of them instances of the template
 * `makeConversionPage`, and `createChannelEditorPage` calls the one whose kind matches. Nothing is
 * cached, so a further call with the same kind makes another page.
 */
#include "features/channels/editor/channel_editor_pages.h"

#include "features/channels/editor/channel_editor_page_audio_control.h"
#include "features/channels/editor/channel_editor_page_case.h"
#include "features/channels/editor/channel_editor_page_filter.h"
#include "features/channels/editor/channel_editor_page_freeze.h"
#include "features/channels/editor/channel_editor_page_library.h"
#include "features/channels/editor/channel_editor_page_linear.h"
#include "features/channels/editor/channel_editor_page_math.h"
#include "features/channels/editor/channel_editor_page_non_linear.h"
#include "features/channels/editor/channel_editor_page_on_change.h"
#include "features/channels/editor/channel_editor_page_text.h"
#include "features/channels/editor/channel_editor_page_toggle.h"
#include "features/channels/editor/channel_editor_pages_counter.h"
#include "features/channels/editor/channel_editor_pages_inputs.h"
#include "features/channels/editor/channel_editor_pages_value.h"

namespace {

// Wraps a constructor in a function, as C++ has no pointers to constructors; all instances have
// the same signature and so fit one table. `Page` must derive from `ChannelEditorPage` and be
// constructible from its parent alone. As usual in wxWidgets, the parent window destroys the page
// along with its other children.
template <class Page>
ChannelEditorPage* makeConversionPage(wxWindow* parent) {
    return new Page(parent);
}

// A new kind needs a row here and the header of its page above; the lookup stays as it is. A kind
// should have one row, since a second one would never be reached.
constexpr std::pair<ScalingKind, ChannelEditorPage* (*)(wxWindow*)> pageMakers[] = {
    {ScalingKind::Linear, makeConversionPage<ChannelEditorPageLinear>},
    {ScalingKind::Function, makeConversionPage<ChannelEditorPageNonLinear>},
    {ScalingKind::SensorLibrary, makeConversionPage<ChannelEditorPageLibrary>},
    {ScalingKind::Text, makeConversionPage<ChannelEditorPageText>},
    {ScalingKind::Filter, makeConversionPage<ChannelEditorPageFilter>},
    {ScalingKind::Bitmask, makeConversionPage<ChannelEditorPageBitmask>},
    {ScalingKind::Differentiator, makeConversionPage<ChannelEditorPageDifferential>},
    {ScalingKind::Maths, makeConversionPage<ChannelEditorPageMath>},
    {ScalingKind::CalibrationFactor, makeConversionPage<ChannelEditorPageCalibrationFactor>},
    {ScalingKind::Eta, makeConversionPage<ChannelEditorPageETA>},
    {ScalingKind::DistanceCountdown, makeConversionPage<ChannelEditorPageDistanceCountdown>},
    {ScalingKind::DistanceTrip, makeConversionPage<ChannelEditorPageDistanceTrip>},
    {ScalingKind::Fuel, makeConversionPage<ChannelEditorPageFuel>},
    {ScalingKind::If, makeConversionPage<ChannelEditorPageIf>},
    {ScalingKind::Case, makeConversionPage<ChannelEditorPageCase>},
    {ScalingKind::Integrator, makeConversionPage<ChannelEditorPageIntegrator>},
    {ScalingKind::OnChange, makeConversionPage<ChannelEditorPageOnChange>},
    {ScalingKind::Toggle, makeConversionPage<ChannelEditorPageToggle>},
    {ScalingKind::EcuText, makeConversionPage<ChannelEditorPageEcuText>},
    {ScalingKind::Freeze, makeConversionPage<ChannelEditorPageFreeze>},
    {ScalingKind::AudioControl, makeConversionPage<ChannelEditorPageAudioControl>},
};

} // namespace

// Compares the rows from the top. `ScalingKind::Text`, for example, passes three rows and matches
// the fourth, which makes a `ChannelEditorPageText`. A kind without a row runs through the whole
// table, so callers must test the result before they use it.
ChannelEditorPage* createChannelEditorPage(wxWindow* parent, ScalingKind kind) {
    for (const auto& [edited, make] : pageMakers)
        if (edited == kind) return make(parent);
    return nullptr;
}
