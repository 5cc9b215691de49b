/*
 * Keeps the channels of a source model that pass one filter word, as pointers in the source's
 * order, and shows them as a flat list. The constructor subscribes to the source's signals:
 * channels that leave are taken out, refreshed ones are tested again, and a new order causes a
 * rebuild. These paths share `changeRows`, which tells views where each former row went. After
 * construction the rows change only in answer to these signals, so creating and erasing channels
 * is passed on to the source. The source is a guarded pointer that becomes null when its model is
 * gone, and public functions that call it check for that first.
 */
#include "setup/channels/channel_filter_model.h"

#include "framework/base/translate.h"
#include "setup/channels/channel_order.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/smart_colour.h"

using quor::ModelIndex;
using quor::String;

namespace {

/// A text colour that distinguishes predefined channels from those of the user.
quor::ColourRgba predefinedTextColour() {
    // Starts from the system's text colour, so that the tint follows the user's theme instead of
    // being a fixed blue.
    constexpr double share = 0.2;
    const wxColour text = qwx::systemColour(wxSYS_COLOUR_WINDOWTEXT);
    return qwx::toColourRgba(qwx::mixColours(text, wxColour(0, 0, 255), share));
}

} // namespace

ChannelFilterModel::ChannelFilterModel(UnifiedChannelModel& source, ChannelFilterWord filter)
    : source(&source), filter(filter) {
    // The source reports channels without regard to the filter, so `gone` may name some that
    // aren't in this list. Listed ones must go now, as `rows` holds plain pointers.
    source.leaving.connect(this, [this](const std::vector<UnifiedChannel*>& gone) {
        changeRows([&] { ChannelOrder::take(rows, gone); });
    });
    // A refreshed channel may have other flags than before, and so enter or leave the list.
    source.refreshed.connect(this, &ChannelFilterModel::review);
    source.reordered.connect(this, &ChannelFilterModel::rebuild);
    source.changed.connect(this, [this] { notifyChanged(); });
    rebuild();
}

/// Changes the rows, and notifies views, so that selections stay with their channels.
template <class Change>
void ChannelFilterModel::changeRows(Change change) {
    const std::vector<UnifiedChannel*> before = rows;
    change();
    // Maps each former row to its present one, or to a negative number if its channel was taken
    // out. If B leaves A, B, C, row 0 stays 0, row 1 becomes negative and row 2 becomes 1. The
    // lookup dereferences the former pointers, so removed channels must still exist at this point.
    tellMovedRows({}, [&](int row) {
        return row < static_cast<int>(before.size()) ? ChannelOrder::rowOf(rows, *before[row]) : row;
    });
}

// Runs in the constructor and on a signal of the source, so the source exists here and isn't
// checked for null.
void ChannelFilterModel::rebuild() {
    changeRows([this] {
        rows.clear();
        for (const std::unique_ptr<UnifiedChannel>& channel : source->rows())
            if (accepts(*channel)) rows.push_back(channel.get());
    });
}

void ChannelFilterModel::review(const std::vector<UnifiedChannel*>& channels) {
    std::vector<UnifiedChannel*> added;
    std::vector<UnifiedChannel*> refused;
    for (UnifiedChannel* channel : channels) {
        const bool isListed = ChannelOrder::rowOf(rows, *channel) >= 0;
        // Only a disagreement between filter and list needs a change: a listed channel that no
        // longer passes is refused, and an unlisted one that passes is added.
        if (accepts(*channel) != isListed) (isListed ? refused : added).push_back(channel);
    }
    // Spares views a notification when the refresh didn't affect membership.
    if (refused.empty() && added.empty()) return;
    changeRows([&] {
        ChannelOrder::take(rows, refused);
        ChannelOrder::insert(rows, std::move(added));
    });
}

bool ChannelFilterModel::accepts(UnifiedChannel& channel) const {
    if (!passesFilter(filter, channel.flags())) return false;
    // Outputs need only the right flags. An input is also left out if its root source is a
    // protected model source, but stays if it has no root source.
    if (channel.flags() & ChannelFlag::Output) return true;
    const SetupChannel* const root = channel.rootSource();
    return !root || !isProtectedModelSource(*root->item());
}

Setup* ChannelFilterModel::getSetup() const {
    return source ? &source->getSetup() : nullptr;
}

// ---- Finding

UnifiedChannel* ChannelFilterModel::getChannel(int row) const {
    return row >= 0 && row < rowCount() ? rows[row] : nullptr;
}

UnifiedChannel* ChannelFilterModel::findByName(const String& name) const {
    if (!source) return nullptr;
    UnifiedChannel* first = nullptr;
    // Several channels may share a name. Of those in this list, the one with the lowest rank wins,
    // so with ranks 7 and 3 the result is the channel with rank 3.
    for (UnifiedChannel* channel : source->findAllByName(name))
        if (contains(channel) && (!first || channel->rank() < first->rank())) first = channel;
    return first;
}

UnifiedChannel* ChannelFilterModel::findByItem(const SetupItem& item) const {
    return getChannel(indexOf(item.getChannel()).row());
}

ModelIndex ChannelFilterModel::indexOf(Channel* channel) const {
    // A row stands for a whole unified channel, so all of its members lead to the same row.
    UnifiedChannel* const family = channel ? channel->unifiedChannel() : nullptr;
    const int row = family ? ChannelOrder::rowOf(rows, *family) : -1;
    return row >= 0 ? ModelIndex(row, 0) : ModelIndex();
}

// ---- Editing

ModelIndex ChannelFilterModel::createChannel(ChannelKind kind) {
    // An invalid result doesn't mean that nothing was created, as the source gets the call
    // whatever the filter is.
    return source ? indexOf(source->createChannel(kind)) : ModelIndex();
}

bool ChannelFilterModel::eraseSelection(const quor::ModelSelection& selection) {
    if (!source) return false;
    // The base class would erase nothing, as this list has no delegate.
    quor::ModelSelection inSource;
    // All rows are translated before the source erases anything, because its signals change `rows`
    // and would shift the remaining numbers.
    for (const int row : selection.rows())
        if (UnifiedChannel* const channel = getChannel(row)) inSource.add(source->indexOf(channel));
    return source->eraseSelection(inSource);
}

quor::ModelEditorFactory* ChannelFilterModel::editorFactory() const {
    return source.get();
}

// ---- As a list

String ChannelFilterModel::getText(const ModelIndex& index, quor::ValueRole role) const {
    const UnifiedChannel* const channel = getChannel(index.row());
    return channel && role == quor::ValueRole::Text ? channel->label() : String();
}

std::optional<quor::ColourRgba> ChannelFilterModel::getColour(const ModelIndex& index,
                                                              quor::ValueRole role) const {
    const UnifiedChannel* const channel = getChannel(index.row());
    const bool isPredefined = channel && channel->flags() & ChannelFlag::Predefined;
    if (isPredefined && role == quor::ValueRole::TextColour) return predefinedTextColour();
    return Model::getColour(index, role);
}

String ChannelFilterModel::getHeaderText(int, const ModelIndex&) const {
    return quor::translate("Channel");
}

int ChannelFilterModel::rowCount(const ModelIndex& parent) const {
    // Rows have no children, so any real parent gets 0.
    return parent.isNull() ? static_cast<int>(rows.size()) : 0;
}

bool ChannelFilterModel::isValid(const ModelIndex& index) const {
    return index.row() >= 0 && index.row() < rowCount();
}

ModelIndex ChannelFilterModel::mapToDelegate(const ModelIndex& index) const {
    return source ? source->indexOf(getChannel(index.row())) : ModelIndex();
}

ModelIndex ChannelFilterModel::mapFromDelegate(const ModelIndex& index) const {
    // The source's check comes first because the row is then used to index its vector directly.
    return source && source->isValid(index) ? indexOf(source->rows()[index.row()].get()) : ModelIndex();
}
