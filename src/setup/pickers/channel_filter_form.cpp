/*
 * Edits one filter through a copy of its settings in `params`, to which the shown properties
 * refer. `setFilter` loads the copy and shows its kind. A change by the user goes through
 * `onChanged` to `store`, which applies the copy to the chain, and a refused change is replaced by
 * the stored settings. With `Store::AtOnce`, the form also reloads after other updates of the
 * setup. The `updating` flag keeps these two directions from triggering each other.
 */
#include "setup/pickers/channel_filter_form.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_filter_parameters.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/properties/property_form.h"
#include "widgets/windows/run_guarded.h"

using ChannelFilter::Type;
using quor::ModelIndex;

ChannelFilterForm::ChannelFilterForm(wxWindow* parent, KindsIn place, Store when)
    : Panel(parent), storing(when) {
    if (place == KindsIn::List) {
        createList();
    } else {
        createComboBox();
    }
    // Either layout has created `settings` by now, so the common part can follow.
    quor::AssignHelpId("ChannelFilter/ParamsForm/propertiesForm", settings);
    settings->setObject(&properties.tree());
    properties.tree().propertyChanged.connect(this, &ChannelFilterForm::onChanged);
}

// The child windows are destroyed after the members, so they must let go of `kinds` and
// `properties` here.
ChannelFilterForm::~ChannelFilterForm() {
    listenTo(nullptr);
    settings->setObject(nullptr);
    if (list) list->setModel(nullptr);
    if (comboBox) comboBox->setModel(nullptr);
}

void ChannelFilterForm::createList() {
    panes = new qwx::Splitter(this);
    list = new qwx::ModelGridAuto(panes);
    settings = new qwx::PropertyForm(panes);
    qwx::addHeaderView(*list);
    list->setSelectionMode(qwx::SelectionMode::Rows);
    list->setDeleteKeyEnabled(false);
    list->setSelectionPolicy(qwx::SelectionPolicy::Single);
    list->setResizeMargin(1);
    // The sample text makes the least width follow the font.
    const int width = qwx::MeasureDc(GetFont()).GetTextExtent(L"MAXIMUM SINCE RESET XXXX").x;
    list->SetMinSize({width, -1});
    list->setModel(&kinds);
    list->selectionChanged.connect(this, [this](const quor::ModelSelection& selection) {
        onKindChosen(kinds.typeAt(selection.first()));
    });
    quor::AssignHelpId("ChannelFilter/ParamsForm/filters", list);
    panes->split(list, settings, qwx::SplitDirection::SideBySide);
    panes->panes().setPaneSizes(width, -1);
    SetSizer(qwx::SizerChain::vertical().add(panes, 1, wxEXPAND).build());
}

void ChannelFilterForm::createComboBox() {
    auto* const label = new qwx::Label(this, quor::translate("Type"));
    comboBox = new qwx::ModelComboBox(this);
    settings = new qwx::PropertyForm(this);
    comboBox->setModel(&kinds);
    comboBox->indexSignal.connect(this,
                                  [this](const ModelIndex& index) { onKindChosen(kinds.typeAt(index)); });
    quor::AssignHelpId("ChannelFilter/ParamsForm/filterTypeLabel", label);
    quor::AssignHelpId("ChannelFilter/ParamsForm/filtersCombo", comboBox);
    auto row = qwx::SizerChain::horizontal();
    row.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(comboBox, 1);
    SetSizer(qwx::SizerChain::vertical().add(row, 0, wxEXPAND).add(settings, 1, wxEXPAND).build());
}

void ChannelFilterForm::setFilter(const InputModifierChain& newChain, const quor::RCPtr<SetupItem>& filter) {
    // Selecting the kind below emits signals as if the user had chosen it. The guard makes
    // `onKindChosen` and `onChanged` ignore them.
    const wxRecursionGuard guard(updating);
    listenTo(filter);
    properties.clear(); // the properties refer to `params`
    chain = newChain;
    params = ChannelFilter::Params(filter);
    // Must precede `showKind`, which looks up the type's row in `kinds`.
    if (filter) kinds.update(filter->getSetup());
    showKind(ChannelFilter::typeOf(params));
}

void ChannelFilterForm::listenTo(const quor::RCPtr<SetupItem>& filter) {
    // The setup is held weakly. If it is already gone, there is no listener left to remove.
    if (const std::shared_ptr<Setup> old = setup.lock()) old->removeUpdateListener(this);
    setup.reset();
    if (!filter) return;
    setup = filter->getSetup().weak_from_this();
    filter->getSetup().addUpdateListener(this);
}

/// Updates the form after undo and other changes of the filter.
void ChannelFilterForm::onEndUpdate(bool hadEvents) {
    // `updating` excludes updates that arrive while `store` is writing. With `OnRequest` nothing
    // is reloaded, as that would discard settings that aren't stored yet.
    if (hadEvents && !updating && storing == Store::AtOnce && params.item->isValid()) reload();
}

void ChannelFilterForm::reload() {
    const wxRecursionGuard guard(updating);
    params.load(params.item);
    const Type* const type = ChannelFilter::typeOf(params);
    // The same kind has the same properties, so new values suffice. Another kind needs its
    // properties built anew.
    if (type == kind) {
        properties.refresh();
    } else {
        showKind(type);
    }
}

void ChannelFilterForm::showKind(const Type* type) {
    kind = type;
    const ModelIndex index = kinds.indexOf(type);
    if (comboBox) {
        comboBox->setSelectedIndex(index);
    } else if (index.isValid()) {
        // The list needs a separate call to select nothing, whereas the combo box takes the
        // invalid index.
        list->setModelSelection(quor::ModelSelection(index));
    } else {
        list->clearSelection();
    }
    showSettings();
}

void ChannelFilterForm::showSettings() {
    properties.clear();
    // Without a kind the properties stay empty, and the form shows no settings.
    if (kind) ChannelFilter::defineProperties(*kind, params, properties);
    properties.tree().notifyChanged();
    properties.tree().rebuilt.emit();
}

void ChannelFilterForm::onKindChosen(const Type* type) {
    // Choosing the current kind again writes nothing to the setup.
    if (updating || !type || type == kind) return;
    kind = type;
    {
        // The guard has to end before `onChanged`, which would otherwise return at once and not
        // store the new kind.
        const wxRecursionGuard guard(updating);
        showSettings();
    }
    onChanged();
}

void ChannelFilterForm::onChanged() {
    // With `OnRequest` the edits stay in `params` until the owner calls `store`.
    if (updating || storing == Store::OnRequest) return;
    // True means that `store` has failed.
    if (runGuarded(this, [this] { store(); })) {
        reload(); // shows the stored settings again, as the new ones were refused
    } else {
        edited.emit();
    }
}

void ChannelFilterForm::store() {
    const wxRecursionGuard guard(updating);
    // The returned item is kept, so that `getFilter` and the next `store` refer to it.
    if (kind && params.item) params.item = ChannelFilter::apply(chain, *kind, params);
}
