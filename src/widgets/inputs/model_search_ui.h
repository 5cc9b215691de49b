#pragma once

#include <functional>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

class wxSizer;
class wxWindow;

namespace quor {
class Model;
class ModelProxyHide;
} // namespace quor

namespace qwx {

class AbstractModelGrid;
class TextEdit;

/// The search row above a list. Hides the rows whose first column doesn't contain the text. Several texts can
/// be separated by semicolons, and may contain the wildcards "*" and "?".
class ModelSearchUI : public quor::GuardedObject {
  public:
    ModelSearchUI() = default;
    ModelSearchUI(const ModelSearchUI&) = delete;
    /// Makes the proxies show all rows again.
    ~ModelSearchUI() override;

    /// Creates the search row. Call it only once.
    wxSizer* createUI(wxWindow* parent);
    /// Makes the proxy hide the rows that don't fit. The proxy may be destroyed before this object.
    void connectHideModel(quor::ModelProxyHide* model);

    /// Returns the searched text of a source row. Without this function, the first column is searched.
    std::function<quor::String(int row)> searchedText;
    /// Returns true if a row of the source is hidden. If set, it decides in place of the text. Call `update`
    /// when its result may have changed.
    std::function<bool(quor::Model* source, int row)> customMatch;
    /// Decides whether `customMatch` is also used while the text is empty.
    void setAlwaysFilter(bool always);
    void update();
    /// Selects the row whose name fits the text best whenever the text changes. Without `nameAt`, selects the
    /// first row if no row is selected. The grid must show a connected proxy.
    void selectHits(AbstractModelGrid& grid, std::function<quor::String(int row)> nameAt = {});

    /// Keeps the text for the next search row; may be null. Set it before `createUI`.
    quor::String* externalText = nullptr;

    void clear();
    void focusSearchText();
    /// Calls `focusSearchText` after the present event.
    void focusSearchTextLater();

  private:
    void onSearchTextChanged(const quor::String& text);
    bool hidesRow(quor::Model* source, int row) const;

    quor::GuardedPtr<TextEdit> searchText;
    std::vector<quor::String> patterns;
    std::vector<quor::GuardedPtr<quor::ModelProxyHide>> hideModels;
    bool alwaysFilter = false;
};

} // namespace qwx
