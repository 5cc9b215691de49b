#pragma once

#include <memory>

#include "features/channels/channel_editor_page.h"
#include "framework/models/settings_properties.h"
#include "setup/panels/item_table.h"

class SensorEntryModel;

namespace qwx {
class DoubleEdit;
}

/// The base of the logic editor's pages: a table of conditions or messages, with times below it.
class LogicEditorPage : public ChannelEditorPage {
  public:
    ~LogicEditorPage() override;

    void setChannel(Channel* newChannel) override;

    ItemTable* const table;

  protected:
    /// The table's columns are remembered under the key.
    LogicEditorPage(wxWindow* parent, std::unique_ptr<SensorEntryModel> model, const quor::String& stateKey);

    /// Gives the columns the widths that they had last. Heirs call it once they have set their own.
    void restoreColumns();

    /// Gives the table the channel. Heirs call it too.
    void refresh() override;
    /// Runs an edit that makes its own undo step, if the page may write. Afterwards the controls show what
    /// the setup holds, which may be less than the user has entered.
    void edit(const std::function<void()>& change);

    /// A heading with the title of a help key.
    wxWindow* createDivider(std::string_view helpKey);
    wxWindow* createLabel(std::string_view helpKey);
    /// An edit for seconds. The setter is run by `edit`.
    qwx::DoubleEdit* createTimeEdit(std::string_view helpKey, std::function<void(double seconds)> set);
    /// What the user is typing stays while the time is the same.
    static void showTime(qwx::DoubleEdit& timeEdit, double seconds);

  private:
    SensorEntryModel& entries() const;

    quor::SettingsProperties settings;
};
