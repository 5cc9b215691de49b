/*
 * Shows how features are built on a setup: free functions that read and write items, a list model,
 * a property form, and panels that join them. MonitorPanel follows the gauges of the page for all
 * screens; its table selects gauges and its form edits those that are selected. Cells, form and
 * the add dialog all write through setMonitorChannel, setMonitorRate, addMonitors or an accessor,
 * and the setup's changes then bring the views up to date. The last part has smaller samples: a
 * notes field, a dialog, work with a progress display and work in a service thread.
 */
#pragma once

// The samples of docs/recipes.md, mostly a list of monitored channels, each with a rate.

#include "framework/base/translate.h"
#include "framework/services/async_service.h"
#include "framework/services/files.h"
#include "framework/services/help_ids.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/item_form.h"
#include "setup/panels/item_table.h"
#include "setup/panels/setup_panel.h"
#include "setup/pickers/channel_cell_editor.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "setup/pickers/input_channel_property.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/run_with_progress.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/windows/run_guarded.h"

namespace sample {

using quor::translate;
using Item = quor::RCPtr<SetupItem>;

// A gauge without a stored rate counts as 1, so setMonitorRate writes nothing when it is asked to
// give such a gauge the rate 1.
inline uint8_t monitorRate(const SetupItem& gauge) {
    return gauge.getValueOr<uint8_t>(VID_REL_RATE, 1);
}

// Makes no step when the rate is the same or the gauge has been removed, as an editor may still
// report a value then. The range isn't checked here: the spin box and the property keep to 1 to
// 100.
inline void setMonitorRate(SetupItem& gauge, uint8_t rate) {
    if (!gauge.isValid() || rate == monitorRate(gauge)) return;
    const SetupUndoScope scope(gauge, translate("Set monitor rate"));
    gauge.insertValueT<uint8_t>(VID_REL_RATE, rate);
}

inline SetupItems addMonitors(Setup& setup, const SetupItems& channels) {
    return runAsStep(setup, translate("Add monitor channels"), [&] {
        SetupItems gauges;
        for (const Item& channel : channels) {
            gauges.push_back(addMonitorChannel(channel));
            // A null gauge means that the channel has one already. The exception leaves runAsStep,
            // which takes back what the loop has added: with Boost new and Oil monitored, neither
            // is added.
            if (!gauges.back()) throw quor::Exception(translate("A channel is monitored already."));
        }
        return gauges;
    });
}

class MonitorList final : public ItemListModel {
  public:
    MonitorList() {
        // Only gauges that refer to a channel become rows; others on the page are passed over when
        // rows are counted, moved or erased.
        filter = [](const SetupItem& gauge) { return bool(gauge.getReference(RID_CHANNEL)); };
        eraseOneName = translate("Remove monitor channel");
        eraseSeveralName = translate("Remove monitor channels");

        Column& channel = addColumn(translate("Channel"), [](const Item& gauge) {
            return channelLabelOfItem(gauge->getReference(RID_CHANNEL));
        });
        channel.editorFactory = [](const Item& gauge, const auto& cell) {
            // Holds the gauge by its own counted pointer, so the object still exists if the editor
            // reports a choice after the gauge has left the setup.
            const auto set = [gauge](const Item& chosen) { setMonitorChannel(*gauge, chosen); };
            // No empty choice is offered, since a gauge without a channel would drop out of this
            // list.
            return createChannelEdit(cell, gauge->getSetup(), gauge->getReference(RID_CHANNEL), set,
                                     {.offersNone = false});
        };

        Column& rate = addColumn(translate("Rate"),
                                 [](const Item& gauge) { return quor::formatInteger(monitorRate(*gauge)); });
        // Sorts by number, as the shown texts would put 10 before 9. The plus turns the uint8_t
        // into an int, so that Variant doesn't get a character type.
        rate.roleGetters[quor::ValueRole::SortKey] = [](const Item& gauge) {
            return quor::Variant(+monitorRate(*gauge));
        };
        rate.editorFactory = [](const Item& gauge, const auto& cell) {
            // The cast loses nothing, because the box is limited to 1 to 100.
            const auto set = [gauge](int value) { setMonitorRate(*gauge, uint8_t(value)); };
            return quor::createSpinBox(cell, 1, 100, monitorRate(*gauge), set);
        };
    }
};

inline void plugInMonitors() {
    // The step makes a new list each time it runs, so setups don't share one.
    addSetupStep(SetupStage::Screens, [](Setup& setup) { setup.attach(std::make_shared<MonitorList>()); });
}

inline void defineMonitorProperties(Properties& set, const Item& gauge) {
    const PropCategory heading{translate("Monitor"), "monitor", {}};
    // The channel can be changed only while VID_AUTO is false. A gauge that lacks the value counts
    // as false, so its channel can be changed.
    set.addAccessorProperty(referenceAccessor(gauge, RID_CHANNEL), InputChannelPolicy(gauge->getSetup()),
                            makePropInfo(heading, quor::helpId("gauge/input")))
        ->setEnabledWhen([gauge] { return !gauge->getBool(VID_AUTO, false); });
    // Writes through setMonitorRate like the cells do, so both get the same undo step and the same
    // check for an unchanged rate.
    set.addAccessorProperty(
        quor::functionAccessor([gauge] { return monitorRate(*gauge); },
                               [gauge](uint8_t rate) { setMonitorRate(*gauge, rate); }),
        quor::BoundedIntPolicy(1, 100),
        std::make_shared<PropInfo>(quor::PropertyDescription("rate", translate("Rate")), heading));
}

class MonitorPanel final : public SetupPanel {
  public:
    explicit MonitorPanel(wxWindow* parent) : SetupPanel(parent) {
        // The table leads and the form follows: a new selection hands its items straight to the
        // form.
        table->selectionChanged.connect(form, &ItemForm::setItems);
        table->addItems = [this](SetupGroup& gauges) { return askAndAdd(gauges); };
        SetSizer(qwx::SizerChain::horizontal().add(table, 1, wxEXPAND).add(form, 1, wxEXPAND).build());
    }

    bool canDelete() override { return table->canDelete(); }
    bool deleteSelection() override { return table->deleteSelection(); }

    using Editor = ItemTable::Editor;
    // A window deletes its children in wxWidgets, hence the plain pointers. Both children are made
    // before the body of the constructor, which connects them and lays them out.
    ItemTable* const table =
        new ItemTable(this, std::make_unique<MonitorList>(),
                      Editor::AddButton | Editor::RemoveButton | Editor::Header | Editor::Sortable);
    ItemForm* const form = new ItemForm(this, defineMonitorProperties);

  private:
    // Without the page there is no group to follow, and null says so.
    quor::RCPtr<SetupNode> findNode(Setup& setup) override {
        const Item page = getPageItem(setup, PAGE_ALL_SCREENS);
        return page ? page->getGroup(TID_GAUGE) : nullptr;
    }
    void update() override { table->setGroup(followedGroup()); }
    SetupItems askAndAdd(SetupGroup& gauges);
};

inline SetupItems MonitorPanel::askAndAdd(SetupGroup& gauges) {
    auto& channels = gauges.getSetup().part<UnifiedChannelModel>();
    ChannelSelectionDialog dialog(this, channels.getChannelFilterModel(ChannelFlag::Numeric),
                                  {.isMultiple = true});
    // Events still run while the dialog is open, so the group may have been removed meanwhile and
    // is checked before it is used. Cancelling and a lost group both add nothing.
    if (dialog.ShowModal() != wxID_OK || !gauges.isValid()) return {};
    SetupItems chosen;
    for (UnifiedChannel* const channel : dialog.selectedChannels())
        chosen.push_back(channel->firstMatching(ChannelFlag::Numeric)->item());
    return addMonitors(gauges.getSetup(), chosen);
}

class NotesPanel final : public SetupPanel {
  public:
    explicit NotesPanel(wxWindow* parent) : SetupPanel(parent) {
        edit->committed.connect(this, [this](const quor::String& text) {
            // A text that is committed while the panel may not write, as during an update or with
            // a locked setup, is dropped.
            if (mayWrite()) runGuarded(this, [&] { setNotes(*getSetup(), text); });
        });
        SetSizer(qwx::SizerChain::vertical().add(edit, 0, wxEXPAND).build());
    }

    qwx::TextEdit* const edit = new qwx::TextEdit(this);

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override { return setup.getInfoItem(); }
    // Without a setup the field is emptied, so the notes of the last one don't stay on view.
    void update() override { edit->setText(getSetup() ? getNotes(*getSetup()) : quor::String()); }
};

class RateDialog final : public qwx::Dialog {
  public:
    explicit RateDialog(wxWindow* parent) : Dialog(parent, translate("Rate")) {
        auto buttons = qwx::SizerChain::horizontal();
        // The spacer takes the spare width and so pushes both buttons to the right.
        buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
        auto content = qwx::SizerChain::vertical();
        content.add(rate, 0, wxEXPAND).add(buttons, 0, wxEXPAND);
        setContent(content, wxDefaultSize, "RateDialog/geometry");
    }

    qwx::SpinBox* const rate = new qwx::SpinBox(this, 1, 100, 1);
};

// Gives the sum only when the work has run to its end, so a cancelled run can't pass for a smaller
// total. An empty list gives 0.
inline std::optional<uint64_t> totalSize(wxWindow* window, const quor::StringList& paths) {
    uint64_t size = 0;
    const bool isDone = runWithProgress(window, translate("Measuring"), [&](quor::WorkProgress& progress) {
        for (size_t done = 0; done < paths.size(); ++done) {
            // Asked before each path, so cancelling takes effect between two files, not within
            // one.
            progress.throwIfCancelled();
            // Counts finished files, not bytes: with 4 paths, the third begins at 0.5.
            progress.setFraction(double(done) / double(paths.size()));
            size += quor::getFileSize(paths[done]);
        }
    });
    return isDone ? std::optional(size) : std::nullopt;
}

class SizeFinder final : public quor::GuardedObject {
  public:
    const quor::Signal<uint64_t> found;
    const quor::Signal<const quor::String&> failed;

    // The work gets its own copy of the path, since the caller's string may be gone when it runs,
    // and it uses no member of this object. Either found or failed then reports how it ended.
    void start(const quor::String& path) {
        worker.post(
            this, [path] { return quor::getFileSize(path); }, [this](uint64_t size) { found.emit(size); },
            [this](const quor::Exception& error) { failed.emit(error.message()); });
    }

  private:
    quor::AsyncService worker{nullptr, 1}; // the last member: its thread ends first
};

} // namespace sample
