/*
 * Lets the user edit a filter through a read-only line of text and a pop-up of check boxes. The
 * selector holds both the filter in force and a model of the ticks, and the pop-up works directly
 * on that model. A click therefore goes from a check box to the model, from the model's signal to
 * the selector, and from there to the selector's own listeners. While the selector itself changes
 * the model, `updating` cuts this path. The text is built from the filter, not from the model.
 */
#include "setup/tags/tags_filter_selector.h"

#include <algorithm>
#include <tuple>

#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/item_selector_strip.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/popups/popup_placement.h"
#include "widgets/popups/transient_window.h"

using quor::String;
using quor::translate;

/// A pop-up in which the user ticks the criteria of a filter.
class TagsFilterPopup final : public qwx::TransientWindow {
  public:
    TagsFilterPopup(wxWindow* parent, TagFilterModel& model);

    int preferredHeight() const;

  private:
    void update();

    TagFilterModel& model;
    qwx::CheckBox* const enabled;
    qwx::CheckBox* const allTags;
    qwx::EnumToggleButtonStrip<TagFilterMode>* const mode;
    qwx::ModelGridAuto* const grid;
};

TagsFilterPopup::TagsFilterPopup(wxWindow* parent, TagFilterModel& model)
    : TransientWindow(parent),
      model(model),
      enabled(new qwx::CheckBox(this, translate("Enabled"))),
      allTags(new qwx::CheckBox(this, translate("All Tags"), wxCHK_3STATE)),
      mode(new qwx::EnumToggleButtonStrip<TagFilterMode>(this, {TagFilterMode::All, TagFilterMode::Any})),
      grid(new qwx::ModelGridAuto(this)) {
    grid->setModel(&model);
    grid->setDeleteKeyEnabled(false);
    grid->setCellRenderer(new qwx::ModelTraitsRenderer(model));

    auto top = qwx::SizerChain::horizontal();
    top.add(enabled, 0, wxALIGN_CENTER_VERTICAL).add(allTags, 1, wxALIGN_CENTER_VERTICAL);
    top.add(mode, 0, wxALIGN_CENTER_VERTICAL);
    SetSizer(qwx::SizerChain::vertical().add(top, 0, wxEXPAND).add(grid, 1, wxEXPAND).build());

    // Shows the model's present state, since the signal connected next reports just later changes.
    update();
    model.changed.connect(this, &TagsFilterPopup::update);
    enabled->clicked.connect(&model, &TagFilterModel::setEnabled);
    allTags->clicked.connect(&model, &TagFilterModel::setAllChecked);
    mode->valueChanged.connect(&model, &TagFilterModel::setMode);
}

// Grows with the rows of the model up to 16, and leaves room for three more. With a line height of
// 16, 5 rows give (5 + 3) * 24 = 192, 40 rows give (16 + 3) * 24 = 456, and an empty model still
// gets (1 + 3) * 24 = 96.
int TagsFilterPopup::preferredHeight() const {
    constexpr int mostRows = 16;
    constexpr int otherRows = 3;
    return (std::clamp(model.rowCount(), 1, mostRows) + otherRows) * (qwx::guiFontLineHeight() + 8);
}

void TagsFilterPopup::update() {
    enabled->SetValue(model.isEnabled());
    // The cast needs the model to number its states as wxWidgets does: 0 for unchecked, 1 for
    // checked, 2 for undetermined.
    allTags->Set3StateValue(static_cast<wxCheckBoxState>(model.allCheckedState()));
    mode->selectValue(model.getMode());
}

TagsFilterSelector::TagsFilterSelector(wxWindow* parent) : ButtonEdit(parent) {
    edit->SetEditable(false);
    button->clicked.connect(this, &TagsFilterSelector::showPopup);
    criteria.changed.connect(this, &TagsFilterSelector::onModelChanged);
    updateText();
}

// Emits `changed` once at the end, even if the new filter equals the old one. Signals from the
// model in between are ignored.
void TagsFilterSelector::setFilter(const TagFilter& newFilter) {
    updating = true;
    filter = newFilter;
    criteria.applyFilter(filter);
    updateText();
    updating = false;
    changed.emit();
}

void TagsFilterSelector::setAvailableTags(const TagFilterModel& available) {
    updating = true;
    criteria.assignTagsFrom(available);
    // The new rows need their ticks from the filter in force. As that filter stays as it was,
    // listeners aren't told.
    criteria.applyFilter(filter);
    updating = false;
}

void TagsFilterSelector::onModelChanged() {
    if (updating) return;
    TagFilter ticked = criteria.readFilter();
    if (ticked == filter) return;
    // Leaves out the mode and the Enabled state, so clearing Enabled is accepted as it is. If the
    // filter is off and the user ticks the favourites, the ticks differ, the model gets enabled,
    // and the nested call stores the filter and emits the signal.
    const auto ticks = [](const TagFilter& each) {
        return std::tie(each.untagged, each.favourites, each.tags);
    };
    // Other ticks turn the filter on. Without any, it would hide all screens.
    if (!ticked.enabled && ticks(ticked) != ticks(filter) && criteria.allCheckedState() != 0)
        return criteria.setEnabled(true); // calls this function again
    filter = std::move(ticked);
    updateText();
    changed.emit();
}

void TagsFilterSelector::updateText() {
    // A filter that is off reads "(None)", while one that is on but has no criteria gives an empty
    // line.
    if (!filter.enabled) return setText(translate("(None)"));
    quor::StringList names;
    if (filter.untagged) names.push_back(translate("Untagged"));
    if (filter.favourites) names.push_back(translate("Favourites"));
    names.insert(names.end(), filter.tags.begin(), filter.tags.end());
    if (names.empty()) return setText({});
    const String mode = quor::EnumTraits<TagFilterMode>::instance().toString(filter.mode);
    setText(translate("%0 Of: ").arg(translate(mode)) + quor::join(names, ", "));
}

void TagsFilterSelector::showPopup() {
    // The pop-up is made at first use and then kept. The guarded pointer is null again if the
    // window has been destroyed, which leads to a new one.
    if (!popup) popup = new TagsFilterPopup(this, criteria);
    qwx::placePopup(*popup, popup->preferredHeight(), GetScreenRect());
    popup->popup();
}
