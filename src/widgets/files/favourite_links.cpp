/*
 * Keeps a list of links in step with the `.desktop` files in a folder. `find` only reads the
 * files; `show` takes its result together with the folder, which has to be set before `add`.
 */
#include "widgets/files/favourite_links.h"

#include "framework/base/paths.h"
#include "framework/base/uuid.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"

namespace qwx {

using quor::ShellLink;
using quor::String;

ShellLinkTraits::ShellLinkTraits() {
    auto& column = columns.emplace_back();
    column.textGetter = [](const ShellLink& link) {
        return link.description.empty() ? link.target.getFileSystemPath() : link.description;
    };
}

FavouriteLinks::Links FavouriteLinks::find(const String& folder) {
    Links links;
    for (const String& file : quor::findFiles(folder, {"*.desktop"}).value_or(quor::StringList()))
        if (const auto link = ShellLink::load(file)) links.push_back(*link);
    return links;
}

void FavouriteLinks::show(const String& newFolder, Links links) {
    folder = newFolder;
    assign(std::move(links));
}

bool FavouriteLinks::add(const quor::ShellPath& target, const String& name) {
    try {
        quor::createDirectories(folder);
    } catch (const quor::Exception&) {
        return false;
    }
    ShellLink link = {target, name, {}};
    const String file = quor::Uuid::create().toString() + ".desktop";
    // The file is saved before the row is added, so a failure leaves the list as it was.
    if (!link.save(quor::pathInFolder(folder, file))) return false;
    append(std::move(link));
    return true;
}

bool FavouriteLinks::remove(int row) {
    // The row is checked before it serves as an index, and it stays in the list if its file can't
    // be deleted.
    return row >= 0 && row < rowCount() && quor::deleteFile(rows()[row].path) && eraseRow(row);
}

} // namespace qwx
