/*
 * Lists a folder in the background and offers its items as the rows of a table model. A refresh
 * sends the wanted folder, filter and kind to `listFiles`, which reads the names, sorts them, and
 * then reads details until its patience runs out. `showItems` swaps the result in. Details that
 * are still lacking come in rounds: `askNextFiles` requests them, `askFiles` reads some, and
 * `takeInfos` stores these and asks again, until no item is left unasked. While the rows are held,
 * arriving results are dropped, and releasing them starts a new listing.
 */
#include "widgets/files/file_list_model.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cwchar>
#include <filesystem>
#include <iterator>
#include <string>
#include <unordered_map>
#include <utility>

#include "framework/base/name_order.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/row_places.h"
#include "framework/services/wildcards.h"
#include "platform/file_types.h"
#include "widgets/graphics/variant_graphics.h"

namespace qwx {

using quor::ModelIndex;
using quor::ShellPath;
using quor::String;
using quor::ValueRole;

namespace {

namespace fs = std::filesystem;

/// Remembers the types that have occurred in a list, so that each is described only once.
class KnownTypes {
  public:
    std::shared_ptr<const FileListType> get(const std::string& type) {
        // A type that is new gets a null entry here. As `known` is a reference into the map, the
        // assignment below fills that entry, and later items of the type share the same object.
        auto& known = types[type];
        if (known) return known;
        const auto description = platform::describeFileType(type);
        FileListType newType = {description.name, {}};
        for (const std::string& name : description.iconNames) newType.iconNames.emplace_back(name);
        known = std::make_shared<const FileListType>(std::move(newType));
        return known;
    }

  private:
    std::unordered_map<std::string, std::shared_ptr<const FileListType>> types;
};

// The sort key has to be made before `name` is moved into the item. A folder "Docs" gets the key
// "\tdocs" and a file "Apple.txt" gets "apple.txt", so the folder comes first. `isAsked` stays
// false, which marks the details as still to be read.
FileListItem makeItem(String name, String path, bool isFolder, std::shared_ptr<const FileListType> type) {
    // Folders get a tab, which is sorted before all names.
    String sortKey = isFolder ? "\t" + name.lower() : name.lower();
    return {std::move(name), std::move(path), std::move(sortKey), {.isDirectory = isFolder}, std::move(type)};
}

void setInfo(FileListItem& item, const quor::FileInfo& info) {
    const bool isFolder = item.info.isDirectory;
    item.info = info;
    item.info.isDirectory = isFolder; // kept even if the folder has been deleted since
    // Set even if the disk gave no details. Otherwise `askNextFiles` would request an unreadable
    // file again and again.
    item.isAsked = true;
}

quor::FileInfo askDisk(const String& path) {
    return quor::getFileInfo(path).value_or(quor::FileInfo());
}

// The deadline is fixed by this call, not by the first check of the returned function. The steady
// clock keeps it right when the system time is changed. A patience of 0 is over at once.
std::function<bool()> afterWhile(std::chrono::milliseconds patience) {
    return [end = std::chrono::steady_clock::now() + patience] {
        return std::chrono::steady_clock::now() >= end;
    };
}

// Places count as folders, so a list of files alone has none. Each gets a type of its own, because
// the icon differs from place to place while the type name is the same.
std::vector<FileListItem> listPlaces(FileListKind kind) {
    std::vector<FileListItem> items;
    if (kind == FileListKind::Files) return items;
    const String typeName = platform::describeFileType(platform::folderType).name;
    for (const ShellPath& place : ShellPath::places()) {
        const FileListType type = {typeName, {place.getIconName()}};
        items.push_back(makeItem(place.getDisplayName(), place.getFileSystemPath(), true,
                                 std::make_shared<const FileListType>(type)));
    }
    return items;
}

class ListedItems {
  public:
    explicit ListedItems(const FileListRequest& request)
        : kind(request.kind), patterns(quor::split(request.filter, ";")) {
        // This pattern stands for all files, including those without a dot.
        std::ranges::replace(patterns, String("*.*"), String("*"));
    }

    bool contains(const String& name, bool isFolder) const {
        if (name.StartsWith(wxS("."))) return false;
        // The patterns don't apply to folders, so that the user can still go into them. With the
        // filter "*.txt", a folder "src" is listed but a file "a.png" is not.
        if (isFolder) return kind != FileListKind::Files;
        return kind != FileListKind::Folders &&
               (patterns.empty() || quor::matchesAnyWildcard(patterns, name));
    }

  private:
    const FileListKind kind;
    quor::StringList patterns;
};

} // namespace

std::vector<FileListItem> listFiles(const FileListRequest& request,
                                    const std::function<bool()>& isCancelled) {
    if (request.folder.isTop()) return listPlaces(request.kind);
    const ListedItems listed(request);
    KnownTypes types;
    std::vector<FileListItem> items;
    std::error_code error;
    fs::directory_iterator entry(quor::toSystemPath(request.folder.getFileSystemPath()), error);
    // With an error code, neither opening nor advancing throws. A folder that can't be read gives
    // an empty list, and an error on the way ends the loop with the items found so far.
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        if (isCancelled && isCancelled()) break;
        std::error_code unknown; // a broken link counts as a file
        // This follows links, so a link to a folder is listed as a folder.
        const bool isFolder = entry->is_directory(unknown);
        String path = quor::fromSystemPath(entry->path());
        String name = quor::fileName(path);
        if (!listed.contains(name, isFolder)) continue;
        const std::string type = isFolder ? platform::folderType : platform::fileTypeOf(entry->path());
        items.push_back(makeItem(std::move(name), std::move(path), isFolder, types.get(type)));
    }
    std::ranges::sort(items, [](const FileListItem& left, const FileListItem& right) {
        const int order = quor::compareNames(left.sortKey, right.sortKey);
        // "Readme" and "readme" have the same sort key. Comparing the names themselves gives such
        // items a fixed order, whatever order the disk returns them in.
        return order != 0 ? order < 0 : left.name < right.name;
    });
    // The time starts after listing and sorting, so it limits the reading of details but not that
    // of names. As the items are sorted by now, the first rows get their details first. The others
    // keep `isAsked` false and are returned without details.
    const auto isEnough = afterWhile(request.patience);
    for (FileListItem& item : items) {
        if (isEnough() || (isCancelled && isCancelled())) break;
        setInfo(item, askDisk(item.path));
    }
    return items;
}

// Columns.

namespace {

/// Returns the size with grouped digits, as the user's locale writes them.
String sizeInKilobytes(const FileListItem& item) {
    if (item.info.isDirectory) return {};
    wchar_t text[40];
    // The division rounds down: 1023 bytes are shown as 0 KB and 1536 as 1 KB. The cast is needed
    // because `%ju` expects exactly this type. Even a 64-bit size leaves no more than 17 digits,
    // so the text with its separators fits.
    std::swprintf(text, std::size(text), L"%'ju KB", std::uintmax_t(item.info.size / 1024));
    return text;
}

String timeText(uint64_t time) {
    return time ? quor::fileTimeText(time) : String();
}

// The text is for display, while the sort key is the exact value behind it. Files of 100 and 900
// bytes both show 0 KB but are still sorted by their bytes.
struct ColumnFacts {
    const char* title;
    String (*text)(const FileListItem& item);
    quor::Variant (*sortKey)(const FileListItem& item);
    FileListColumnStyle style;
};

using quor::Alignment;
constexpr const char* timeSample = "9999-99-99 99:99ZZZX";
constexpr auto ascending = quor::ModelSortMode::Ascending;
constexpr auto descending = quor::ModelSortMode::Descending;

/// The facts are in the order of `FileListColumn`.
constexpr ColumnFacts columnFacts[] = {
    {"Name",
     [](const FileListItem& item) { return item.name; },
     [](const FileListItem& item) { return quor::Variant(item.sortKey); },
     {"AAAAAAAAAAAAAAAAAAAAAAAAAAAA", Alignment::Left, ascending}},
    {"Size",
     sizeInKilobytes,
     [](const FileListItem& item) { return quor::Variant(item.info.isDirectory ? 0 : item.info.size); },
     {"99999999", Alignment::Right, descending}},
    {"Type",
     [](const FileListItem& item) { return item.type->name; },
     [](const FileListItem& item) { return quor::Variant(item.type->name); },
     {timeSample, Alignment::Left, ascending}},
    {"Date Modified",
     [](const FileListItem& item) { return timeText(item.info.modified); },
     [](const FileListItem& item) { return quor::Variant(item.info.modified); },
     {timeSample, Alignment::Left, descending}},
    {"Date Created",
     [](const FileListItem& item) { return timeText(item.info.created); },
     [](const FileListItem& item) { return quor::Variant(item.info.created); },
     {timeSample, Alignment::Left, descending}},
    {"",
     [](const FileListItem& item) { return timeText(item.info.accessed); },
     [](const FileListItem& item) { return quor::Variant(item.info.accessed); },
     {timeSample, Alignment::Left, ascending}},
};

const ColumnFacts& factsOf(FileListColumn column) {
    // The column's number is the index, without a check. A new `FileListColumn` needs its entry at
    // the same place in the table.
    return columnFacts[size_t(column)];
}

} // namespace

const FileListColumnStyle& styleOf(FileListColumn column) {
    return factsOf(column).style;
}

// The model.

FileListModel::FileListModel(std::chrono::milliseconds patience)
    : patience(patience),
      worker(listFiles,
             [this](std::vector<FileListItem> newItems) {
                 // Cleared before the rows change, so that whoever reacts to the new rows already
                 // finds `isReading()` false.
                 reading = false;
                 showItems(std::move(newItems));
             }),
      fileWorker([patience](const auto& paths,
                            const auto& isCancelled) { return askFiles(paths, patience, isCancelled); },
                 [this](const FileInfos& infos) { takeInfos(infos); }) {}

void FileListModel::setFolder(const ShellPath& folder) {
    // Removes the old rows at once. On a slow disk, the user would take them for those of the new folder.
    if (!(folder == wanted.folder)) showItems({});
    wanted.folder = folder;
    // Done even if the new folder has no path to watch. Otherwise changes in the former folder
    // would go on causing refreshes.
    watched.disconnect();
    const String path = folder.getFileSystemPath();
    if (!path.empty()) {
        watched = watcher.watch(
            path, this, [this](const String&) { refresh(); }, quor::DirectoryWatcher::Depth::FolderAlone);
    }
    refresh();
}

void FileListModel::setFilter(const String& patterns) {
    wanted.filter = patterns;
    refresh();
}

void FileListModel::setListingKind(FileListKind kind) {
    wanted.kind = kind;
    refresh();
}

// While the rows are held, the call is dropped rather than queued. Nothing is lost by this, since
// `hold(false)` lists the folder with whatever `wanted` contains by then.
void FileListModel::refresh() {
    if (isHeld) return;
    reading = true;
    wanted.patience = patience;
    worker.request(wanted);
}

// Changes only the row, not the file on the disk. The row keeps its place for now, although its
// sort key is new; the refresh at the end brings the sorted list. If no row has the path, just the
// refresh remains.
void FileListModel::rename(const String& path, const String& newPath) {
    const auto item = std::ranges::find(items, path, &FileListItem::path);
    if (item != items.end()) {
        // Copied first, because the assignment below replaces the whole item, including its
        // details. `isAsked` becomes false again with it.
        const quor::FileInfo info = item->info;
        *item = makeItem(quor::fileName(newPath), newPath, info.isDirectory, item->type);
        item->info = info;
        notifyChanged();
    }
    refresh(); // the new name may have given the file another type
}

void FileListModel::hold(bool keepsRows) {
    isHeld = keepsRows;
    // When the hold begins, `isHeld` is already true and this does nothing. When it ends, this
    // makes up for the refreshes and results that were dropped meanwhile.
    refresh();
}

void FileListModel::showItems(std::vector<FileListItem> newItems) {
    if (isHeld) return;
    std::unordered_map<String, const FileListItem*> known;
    if (!std::ranges::all_of(newItems, &FileListItem::isAsked))
        for (const FileListItem& item : items) known.emplace(item.path, &item);
    // An item without details borrows those of the former row with the same path, so that sizes
    // and dates don't vanish at each refresh. `isAsked` stays false, so they are still read anew.
    for (FileListItem& item : newItems)
        if (const auto former = known.find(item.path); !item.isAsked && former != known.end())
            item.info = former->second->info;
    beginRebuild();
    items.swap(newItems);
    // After the swap, `newItems` holds the former rows. Comparing the paths of both lists tells
    // where each row has gone, which has to be reported before the rebuild ends.
    tellMovedRows({}, quor::placesOfRows(newItems, items, &FileListItem::path));
    endRebuild();
    askNextFiles();
}

// Rows in view go first, and the others are requested once none of those lacks details. If 200 of
// 500 items have details and rows 300 to 330 are in view, these 31 are requested first and the
// other 269 afterwards. When nothing is lacking, no request is made and the rounds end.
void FileListModel::askNextFiles() {
    quor::StringList paths;
    const auto add = [&](const FileListItem& item) {
        if (!item.isAsked) paths.push_back(item.path);
    };
    for (const int row : shownRows ? shownRows() : std::vector<int>())
        if (const FileListItem* const item = itemAt(row)) add(*item);
    if (paths.empty()) std::ranges::for_each(items, add);
    if (!paths.empty()) fileWorker.request(std::move(paths));
}

/// Reads the details of the first files. The rest is left for later, as the user may have scrolled on by
/// then.
FileListModel::FileInfos FileListModel::askFiles(const quor::StringList& paths,
                                                 std::chrono::milliseconds patience,
                                                 const std::function<bool()>& isCancelled) {
    const auto isEnough = afterWhile(patience);
    FileInfos infos;
    for (const String& path : paths) {
        // At least one file is read, even if the patience is 0 or the request is cancelled. With
        // an empty result, `takeInfos` would request the same paths forever.
        if (!infos.empty() && (isEnough() || isCancelled())) break;
        infos.emplace_back(path, askDisk(path));
    }
    return infos;
}

void FileListModel::takeInfos(const FileInfos& infos) {
    if (isHeld) return; // the folder is read again when the rows are released
    std::unordered_map<String, const quor::FileInfo*> known;
    for (const auto& [path, info] : infos) known.emplace(path, &info);
    // Items are found by path, as the rows may have been replaced or reordered since the request.
    // Details of paths that are no longer listed are ignored.
    for (FileListItem& item : items) {
        if (const auto found = known.find(item.path); found != known.end()) setInfo(item, *found->second);
    }
    // A listener may destroy the model during the notification. The guard notices this, so that no
    // member is used afterwards.
    const quor::Guard self(this);
    notifyChanged();
    if (self.isAlive()) askNextFiles();
}

void FileListModel::setColumns(std::vector<FileListColumn> newColumns) {
    const int oldCount = columnCount(), newCount = int(newColumns.size());
    columns = std::move(newColumns);
    // A different number of columns is reported as the removal of all old ones and the insertion
    // of all new ones. Going from 1 to 4 columns removes 0 to 0 and inserts 0 to 3. If the number
    // is the same, the change notice is enough.
    if (oldCount != newCount) {
        columnsRemoved.emit({}, 0, oldCount - 1);
        columnsInserted.emit({}, 0, newCount - 1);
    }
    notifyChanged();
}

std::optional<FileListColumn> FileListModel::columnKind(int column) const {
    return column >= 0 && column < columnCount() ? std::optional(columns[column]) : std::nullopt;
}

const FileListItem* FileListModel::itemAt(int row) const {
    // The pointer leads into `items`, so it must not be kept beyond the next change of the rows.
    return row >= 0 && row < rowCount() ? &items[row] : nullptr;
}

// Goes through the rows once and notes where each path is, then adds the rows in the order of the
// paths. With rows a, b, c and the paths c, x, a, it selects rows 2 and 0; x keeps its -1 and is
// skipped.
quor::ModelSelection FileListModel::selectionOfPaths(const quor::StringList& paths) const {
    std::unordered_map<String, int> rows;
    for (const String& path : paths) rows[path] = -1;
    for (int row = 0; !rows.empty() && row < rowCount(); ++row)
        if (const auto found = rows.find(items[row].path); found != rows.end()) found->second = row;
    quor::ModelSelection selection;
    for (const String& path : paths)
        if (rows[path] >= 0) selection.add({rows[path], -1});
    return selection;
}

String FileListModel::getText(const ModelIndex& index, ValueRole role) const {
    const FileListItem* const item = itemAt(index.row());
    const auto column = columnKind(index.column());
    if (!item || !column) return {};
    // Columns other than the name give the same text for any role. For the name, `Value` is taken
    // from the path, which can differ from the display name of a place.
    if (*column != FileListColumn::Name || role == ValueRole::Text) return factsOf(*column).text(*item);
    if (role == ValueRole::SecondText) return item->path;
    return role == ValueRole::Value ? quor::fileName(item->path) : String();
}

quor::Variant FileListModel::getValue(const ModelIndex& index, ValueRole role) const {
    const FileListItem* const item = itemAt(index.row());
    const auto column = columnKind(index.column());
    if (!item || !column) return {};
    if (role == ValueRole::SortKey) return factsOf(*column).sortKey(*item);
    if (role == ValueRole::Icon && *column == FileListColumn::Name) return toVariant(iconOf(*item));
    return {};
}

String FileListModel::getHeaderText(int column, const ModelIndex&) const {
    const auto kind = columnKind(column);
    return kind ? quor::translate(factsOf(*kind).title) : String();
}

int FileListModel::rowCount(const ModelIndex& parent) const {
    return parent.isNull() ? int(items.size()) : 0;
}

int FileListModel::columnCount(const ModelIndex&) const {
    return int(columns.size());
}

/// Returns the first icon that the desktop's theme has, as few themes have one for every type.
Icon FileListModel::iconOf(const FileListItem& item) const {
    // The icons are stored by their list of names, so types with equal lists share one search. A
    // search without success is stored too and isn't repeated.
    const auto [known, isNew] = icons.try_emplace(item.type->iconNames);
    if (!isNew) return known->second;
    for (const String& name : item.type->iconNames) {
        known->second = desktopIcon(name);
        if (known->second.getBitmap().IsOk()) break;
    }
    return known->second;
}

} // namespace qwx
