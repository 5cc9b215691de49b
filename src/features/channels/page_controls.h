#pragma once

#include <algorithm>
#include <limits>
#include <string>

#include "framework/models/settings_properties.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"

namespace qwx {
class DoubleEdit;
}

/// Makes the controls of a page whose help keys and settings form one group, and remembers its layout. It is
/// a member of the page.
class PageControls {
  public:
    PageControls(wxWindow* page, std::string group) : page(page), group(std::move(group)) {}
    PageControls(const PageControls&) = delete;
    ~PageControls() { settings.saveToApp(); }

    /// A child of the page with the texts of a help key.
    template <class Window, class... Arguments>
    Window* make(const char* key, Arguments&&... arguments) const {
        return named(key, new Window(page, std::forward<Arguments>(arguments)...));
    }
    template <class Window>
    Window* named(const char* key, Window* window) const {
        return quor::withHelpId(keyOf(key), window);
    }
    qwx::LabelDivider* divider(const char* key) const { return make<qwx::LabelDivider>(key); }
    qwx::Label* label(const char* key) const { return make<qwx::Label>(key); }
    /// Shows enough digits for a calibration.
    qwx::DoubleEdit* number(const char* key, double value = 0) const;

    /// A number that was typed, or the greatest that can be stored, which the edit then shows.
    template <class Stored, class Edit>
    static Stored limited(Edit* edit, uint64_t typed) {
        const auto number = Stored(std::min<uint64_t>(typed, std::numeric_limits<Stored>::max()));
        if (number != typed) edit->setValue(number);
        return number;
    }

    /// A table for labels and the controls beside them, and its next row.
    static qwx::SizerChain form();
    void addRow(qwx::SizerChain& form, const char* labelKey, wxWindow* control) const;

    /// Two panes with a sash between them, whose place is remembered.
    wxSizer* split(const char* key, wxSizer* first, wxSizer* second, qwx::SplitDirection direction, int size);
    /// The same with nothing in the second pane, so that the first keeps the size that the user gives it.
    wxSizer* sized(const char* key, wxSizer* pane, qwx::SplitDirection direction, int size);
    /// A pane with one window.
    static wxSizer* paneOf(wxWindow* window);
    /// The room for columns that each hold a number of so many digits.
    int widthOfColumns(int columns, int digits = 19) const;

    std::string keyOf(const char* key) const { return group + "/" + key; }
    void remember(std::shared_ptr<quor::SettingsProperty> setting) { settings.append(std::move(setting)); }
    /// The last step in making the page: lays it out as it was left.
    void setContent(qwx::SizerChain& content);

  private:
    wxWindow* const page;
    const std::string group;
    quor::SettingsProperties settings;
};
