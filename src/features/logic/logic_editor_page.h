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
    /// `stateKey` is the key under which the table's columns are saved.
    LogicEditorPage(wxWindow* parent, std::unique_ptr<SensorEntryModel> model, const quor::String& stateKey);

    /// Restores the saved widths of the columns. Derived classes call it after setting the default widths.
    void restoreColumns();

    /// Shows the channel in the table. Overrides must call this function.
    void refresh() override;
    /// Runs an edit that makes its own undo step, if the page may write. Then shows the stored values.
    void edit(const std::function<void()>& change);

    /// Makes a heading with the title of a help key.
    wxWindow* createDivider(std::string_view helpKey);
    wxWindow* createLabel(std::string_view helpKey);
    /// Makes a field for seconds. `set` writes a new value.
    qwx::DoubleEdit* createTimeEdit(std::string_view helpKey, std::function<void(double seconds)> set);
    /// Shows a time. If it hasn't changed, text that is being typed stays.
    static void showTime(qwx::DoubleEdit& timeEdit, double seconds);

  private:
    SensorEntryModel& entries() const;

    quor::SettingsProperties settings;
};
