/*
 * Lays out a list of channels beside the editor of the selected one, and passes commands such as
 * select all and delete on to the list. A derived page hands its editor to setEditor, which builds
 * the splitters, restores their saved sizes and starts listening to the list. From then on, a
 * changed selection or a new setup leads to showSelection, which the derived page implements.
 */
#include "features/channels/channel_list_tab.h"

#include "framework/base/translate.h"
#include "setup/model/setup_item.h"
#include "setup/pickers/channel_list_proxy.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/scrolled_form.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/window_nesting.h"

ChannelListTab::ChannelListTab(wxWindow* parent, const Description& description)
    : AppPanel(parent, description.name),
      channelList(new ChannelListPanel(this, description.filter, description.newChannelKind)),
      editorArea(new qwx::ScrolledForm(this, wxHSCROLL | wxVSCROLL | wxBORDER_NONE)),
      description(description),
      proxy(description.listTitle ? std::make_unique<ChannelListProxy>(quor::translate(description.listTitle))
                                  : nullptr) {
    if (description.emptyText) channelList->setEmptyText(quor::translate(description.emptyText));
    if (proxy) channelList->setProxy(proxy.get());
}

ChannelListTab::~ChannelListTab() {
    settings.saveToApp();
    channelList->selectionChanged.disconnect(this);
    channelList->modelChanged.disconnect(this);
    // The proxy is a member and dies before the base class destroys the child windows, so the list
    // must let go of it here.
    if (proxy) channelList->setProxy(nullptr);
}

void ChannelListTab::setEditor(wxWindow* editor) {
    constexpr int listWidth = 250, leastEditorWidth = 24, scrollStep = 10;
    constexpr auto sideBySide = qwx::SplitDirection::SideBySide;
    const auto remember = [this](qwx::SplitterLayout& layout, const char* key) {
        if (description.remembersLayout)
            settings.append(layout.stateSetting(quor::String(description.name) + key));
    };

    editorArea->SetSizer(qwx::SizerChain::vertical(0).add(editor, 1, wxEXPAND).build());
    editorArea->SetScrollRate(scrollStep, scrollStep);
    editorArea->SetMinSize({leastEditorWidth, 0});

    auto* const main = new qwx::SplitterLayout(this);
    qwx::SplitterLayout* const right = description.editorWidth > 0 ? new qwx::SplitterLayout(this) : nullptr;
    if (right) {
        right->setPanes(editorArea, qwx::SizerChain::horizontal().addSpacer(0, 1).build(), sideBySide);
        right->setMinimumPaneSize(0); // in a narrow window, the editor may use the empty pane, too
        right->setPaneSizes(description.editorWidth, -1);
        remember(*right, "/splitter/right");
        main->setPanes(channelList, right, sideBySide);
    } else {
        main->setPanes(channelList, editorArea, sideBySide);
    }
    main->setPaneSizes(listWidth, -1);
    remember(*main, "/splitter/main");
    SetSizer(qwx::SizerChain::vertical().add(main, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
    // Loads after the default sizes are set and the splitters are registered, so that saved sizes
    // replace the defaults.
    settings.loadFromApp();
    // Widens the editor for a large font, unless the user has chosen its width.
    constexpr int usualLineHeight = 17;
    // With an editor width of 400 and a line height of 34, this gives 800; at a line height of 17
    // or less, it isn't larger than 400, and the width stays.
    const int largerWidth = description.editorWidth * qwx::guiFontLineHeight() / usualLineHeight;
    if (right && right->firstSize() == description.editorWidth && largerWidth > description.editorWidth)
        right->setPaneSizes(largerWidth, -1);

    channelList->selectionChanged.connect(this, [this] { showSelection(); });
}

void ChannelListTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The list takes the new setup first, so that showSelection finds the new selection.
    channelList->setSetup(newSetup);
    showSelection();
    AppPanel::setSetup(newSetup);
}

bool ChannelListTab::showNode(const quor::RCPtr<SetupNode>& node) {
    const auto* const item = dynamic_cast<const SetupItem*>(node.get());
    return item && channelList->showItem(*item);
}

void ChannelListTab::selectAll() {
    if (!canSelectAll()) return;
    const quor::Model* const shown = channelList->channelGrid().model();
    // canSelectAll has ruled out a grid without rows, for which the last row would be -1.
    channelList->channelGrid().setSelection(
        {shown->index(0, -1), shown->index(shown->rowCount() - 1, -1), shown});
}

void ChannelListTab::selectNone() {
    if (canSelectNone()) channelList->channelGrid().clearSelection();
}

bool ChannelListTab::canSelectAll() {
    const qwx::AbstractModelGrid& grid = channelList->channelGrid();
    // Without the focus in the grid, the command is refused, so it can't act on the list while the
    // user types in the editor.
    return grid.rowCount() > 0 && qwx::isInside(FindFocus(), &grid);
}

bool ChannelListTab::canSelectNone() {
    return canSelectAll();
}

bool ChannelListTab::canDelete() {
    return canSelectAll() && !channelList->channelGrid().selection().isEmpty();
}

bool ChannelListTab::deleteSelection() {
    if (!canDelete()) return false;
    runGuarded(this, [this] { channelList->removeSelected(); });
    // True means that the list took the command, also if the removal failed, since runGuarded's
    // result isn't used.
    return true;
}
