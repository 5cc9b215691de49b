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

/// The search row above a list. Rows whose first column doesn't hold the text are hidden by the proxies that
/// stand between the model and its grids. Texts between semicolons are searched for one by one, with "*" and
/// "?" for what isn't known.
class ModelSearchUI : public quor::GuardedObject {
  public:
    ModelSearchUI() = default;
    ModelSearchUI(const ModelSearchUI&) = delete;
    /// The proxies show all rows again.
    ~ModelSearchUI() override;

    /// Makes the row, once: a second call throws a `quor::Exception`.
    wxSizer* createUI(wxWindow* parent);
    /// From now on the proxy hides what isn't searched for. It may die first.
    void connectHideModel(quor::ModelProxyHide* model);

    /// What is searched of a row of the source, unless it is the text in the first column.
    std::function<quor::String(int row)> searchedText;
    /// Decides instead of the text whether a row of the source is hidden. Call `update` when it decides
    /// otherwise than before.
    std::function<bool(quor::Model* source, int row)> customMatch;
    /// Asks `customMatch` while there is no text, too.
    void setAlwaysFilter(bool always);
    void update();
    /// Selects what fits a typed text best by its name, unless what is selected fits as well. Without names
    /// it is the first row that is left. The grid shows the first connected proxy.
    void selectHits(AbstractModelGrid& grid, std::function<quor::String(int row)> nameAt = {});

    /// Where the text is kept for the next search row, or null. Set it before `createUI`.
    quor::String* externalText = nullptr;

    void clear();
    void focusSearchText();
    /// The same once the running event is handled.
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
