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

/// Makes the controls of a page, and saves the page's layout. Help keys and settings begin with `group`.
class PageControls {
  public:
    PageControls(wxWindow* page, std::string group) : page(page), group(std::move(group)) {}
    PageControls(const PageControls&) = delete;
    ~PageControls() { settings.saveToApp(); }

    /// Makes a child of the page with the texts of a help key.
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
    /// Makes a field for a number with enough digits for a calibration.
    qwx::DoubleEdit* number(const char* key, double value = 0) const;

    /// Returns the typed number. If the number is too great, returns and shows the greatest possible number.
    template <class Stored, class Edit>
    static Stored limited(Edit* edit, uint64_t typed) {
        const auto number = Stored(std::min<uint64_t>(typed, std::numeric_limits<Stored>::max()));
        if (number != typed) edit->setValue(number);
        return number;
    }

    /// Makes a table for labels with controls beside them.
    static qwx::SizerChain form();
    void addRow(qwx::SizerChain& form, const char* labelKey, wxWindow* control) const;

    /// Makes two panes with a sash between them, whose position is saved.
    wxSizer* split(const char* key, wxSizer* first, wxSizer* second, qwx::SplitDirection direction, int size);
    /// Makes a pane whose size the user can change.
    wxSizer* sized(const char* key, wxSizer* pane, qwx::SplitDirection direction, int size);
    static wxSizer* paneOf(wxWindow* window);
    /// Returns the width of a table with columns for numbers.
    int widthOfColumns(int columns, int digits = 19) const;

    std::string keyOf(const char* key) const { return group + "/" + key; }
    void remember(std::shared_ptr<quor::SettingsProperty> setting) { settings.append(std::move(setting)); }
    /// Sets the page's content and restores its layout. To be called after `split`, `sized` and `remember`.
    void setContent(qwx::SizerChain& content);

  private:
    wxWindow* const page;
    const std::string group;
    quor::SettingsProperties settings;
};
