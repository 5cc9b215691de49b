#pragma once

#include <deque>
#include <vector>

#include <wx/weakref.h>

#include "widgets/layout/scrolled_window.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/properties/property_model.h"

namespace qwx {

class FormSizer;
class IconLabel;
class Label;
class MenuPopup;

/// Shows the properties of a model below each other, each with its label and its editor, under the headings
/// of their categories. Those at the top of the tree come first, under "General". A number also changes when
/// its label is dragged up or down.
///
/// The model belongs to somebody else and may die first. The form shows what it has after `rebuilt`, a little
/// later: of several selections that follow one another quickly, only the last. What the new one has in
/// common with that before keeps its row, and with it the focus. Of very many new rows, the last come a
/// little later than the others.
class PropertyForm : public ScrolledWindow {
  public:
    explicit PropertyForm(wxWindow* parent);
    ~PropertyForm() override;

    /// Forms with the same id exchange properties through the clipboard. Without one, there is no menu.
    quor::String clipboardId;
    /// The user pastes properties: whoever listens hands the text to `pasteProperties`.
    const quor::Signal<const quor::String&> pasted;
    bool showNamesInToolTips = false;

    /// Null shows nothing.
    void setObject(quor::PropertyModel* model);
    /// What was shown is being closed. Editors that wait for another selection would hold on to it.
    void forgetEditors();
    /// Puts the keyboard into the first editor that takes it.
    void focusFirstControl();

    bool SetFont(const wxFont& font) override;

  private:
    struct Row {
        quor::GuardedPtr<quor::Property> property;
        quor::String name;
        const std::type_info* editorType = nullptr;
        wxWeakRef<wxWindow> label;  // none for a property without one
        wxWeakRef<wxWindow> editor; // none for a property that can't be edited
        bool isVisible = true;
        bool isGreyed = false;
        bool isLeft = false; // by a property that isn't shown any more
    };

    struct Line {
        quor::RCPtr<quor::Property> property; ///< null for a heading or a separator
        quor::String heading;
        quor::String description;
        bool isSeparator = false;
    };

    struct Content {
        std::vector<Row> rows;
        std::vector<wxWeakRef<wxWindow>> headings;
        std::vector<wxWeakRef<wxWindow>> separators;
    };

    void detach();
    void letGo();
    void showSoon();
    /// What the user clicks on is shown no longer.
    void showNow(wxWindow* clicked = nullptr);
    void showBeforeInput(wxEvent& event);
    void listLines();
    void listSection(const quor::PropertyCategory* category, const quor::PropertyNode& parent);
    void addLines(bool areAllWanted);
    void addLinesLater(bool isNextTurn = false);
    void addSeparator();
    void addHeading(const quor::String& text, const quor::String& description);
    bool addRow(quor::Property& property);
    Row takeFormerRow(const quor::Property& property);
    std::vector<Row> keepForLater(std::vector<Row> rows) const;
    void hideFormer();
    static void discardRow(const Row& row);
    void orderWindows();

    void updateRows();
    bool updateRow(Row& row);
    void layoutRows();
    void fitMinSize();

    quor::Property* propertyAt(const wxWindow* window) const;
    quor::String toolTipText(const quor::Property& property) const;
    void onToolTipQuery(QwxToolTipQueryEvent& event);
    void onContextMenu(wxContextMenuEvent& event);
    void appendCopyItems(MenuPopup& menu, quor::Property* property);
    void appendPasteItem(MenuPopup& menu);
    void copySelectedProperties();

    quor::GuardedPtr<quor::PropertyModel> object;
    Content shown;
    Content former;              // what the next content can take over; until then, only hidden rows
    std::deque<Line> waiting;    // to be shown below the others
    wxWindow* touched = nullptr; // by the user, while it does
    IconLabel* const emptyLabel;
    FormSizer* const lines;
    bool isShowing = false;
    bool isClosing = false; // what is shown
    bool isShowPosted = false;
};

} // namespace qwx
