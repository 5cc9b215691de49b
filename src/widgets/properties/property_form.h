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

/// Shows the properties of a model in a column, each with its label and its editor, under the headings of
/// their categories.
///
/// The model may be destroyed before the form. After the model's `rebuilt`, the form is updated a little
/// later, so that only the last of several quick selections is shown.
class PropertyForm : public ScrolledWindow {
  public:
    explicit PropertyForm(wxWindow* parent);
    ~PropertyForm() override;

    /// Forms with the same id can exchange copied properties. Without an id, there is no context menu.
    quor::String clipboardId;
    /// Emitted when the user pastes properties. The receiver has to pass the text to `pasteProperties`.
    const quor::Signal<const quor::String&> pasted;
    bool showNamesInToolTips = false;

    /// Sets the model. With null, the form is empty.
    void setObject(quor::PropertyModel* model);
    /// Destroys the editors that are kept for other selections. Call when the shown object is being closed,
    /// as they would still refer to it.
    void forgetEditors();
    /// Gives the focus to the first editor that accepts it.
    void focusFirstControl();

    bool SetFont(const wxFont& font) override;

  private:
    struct Row {
        quor::GuardedPtr<quor::Property> property;
        quor::String name;
        const std::type_info* editorType = nullptr;
        wxWeakRef<wxWindow> label;  // null for a property without a label
        wxWeakRef<wxWindow> editor; // null for a property that can't be edited
        bool isVisible = true;
        bool isGreyed = false;
        bool isLeft = false; // true if the row's property isn't shown any more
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
    /// Updates the form. `clicked` is the window that is about to get a click or a key.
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
    Content former;              // hidden windows that the next content can reuse
    std::deque<Line> waiting;    // lines that still have to be added below the others
    wxWindow* touched = nullptr; // the window that the user is clicking or typing in, only during an update
    IconLabel* const emptyLabel;
    FormSizer* const lines;
    bool isShowing = false;
    bool isClosing = false; // true if the shown object is being closed
    bool isShowPosted = false;
};

} // namespace qwx
