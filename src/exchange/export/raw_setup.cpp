/*
 * Converts between an exported image and a package, which is a store with one EQUIP_JW24 item that
 * holds the image and the display's type index.
 */
#include "exchange/export/raw_setup.h"

#include "exchange/export/device_image.h"
#include "exchange/export/export_setup.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

void saveRawSetup(const ExportedSetup& exported, const quor::String& path) {
    const Velmora5::Session package;
    SetupItemAdaptor item = Velmora5::appendItem(package.root(), EQUIP_JW24);
    item.insertValueT<uint32_t>(VID_INDEX_32, displayTypeInfo(exported.displayType).rawSetupTypeIndex);
    if (!item.insertData(exported.image) || package.saveFile(path) != 0)
        throw quor::Exception(
            quor::translate("Failed to save raw setup\n\n%0\n\n%1").arg(path).arg(package.lastErrorString()));
}

std::string readRawSetup(const std::string& file) {
    // A bare image is returned as it is, before anything tries to open it as a package.
    if (deviceImageType(file)) return file;
    Velmora5::Session package;
    std::string image;
    if (package.openBytes(file) == VM5_ERROR_NONE) {
        const SetupItemAdaptor item = Velmora5::getItemAt(package.root(), EQUIP_JW24, 0);
        const Velmora5::StoredBytes bytes = item.getBytes(VID_DATA);
        image.assign(bytes.begin(), bytes.end());
    }
    // The image stays empty if the package can't be opened, so this one check covers a failed
    // opening as well as a package with other content.
    if (!deviceImageType(image)) throw quor::Exception(quor::translate("The file holds no exported setup."));
    return image;
}
