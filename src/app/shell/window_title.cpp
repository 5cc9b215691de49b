/*
 * Composes the title from the setup's name, its serial numbers and the program's name. A modified
 * setup "Car" with the serial numbers 5 and 7 gives "*Car [Modified] (SN: {5, ...}) - ", followed
 * by the program's name.
 */
#include "app/shell/window_title.h"

#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "setup/model/serial_restriction.h"
#include "setup/model/setup.h"

using quor::String;

namespace {

String nameOf(const Setup& setup) {
    String name = setup.getFileName();
    // The proposed path counts only while the setup has no file name of its own.
    if (const auto proposed = setup.findPart<ProposedSetupPath>(); proposed && name.empty())
        name = quor::fileName(proposed->path);
    if (name.empty()) name = quor::translate("Untitled");
    return setup.isModified() ? "*" + name + quor::translate(" [Modified]") : name;
}

String serialsOf(const Setup& setup) {
    const std::vector<uint32_t> serials = serialNumbers(setup);
    // One number is shown as it is; of several, only the first is shown, with dots for the rest.
    if (serials.empty()) return {};
    return String(serials.size() == 1 ? " (SN: %0)" : " (SN: {%0, ...})").arg(serials.front());
}

} // namespace

String windowTitle(const Setup* setup) {
    const String program = quor::product::title;
    return setup ? nameOf(*setup) + serialsOf(*setup) + " - " + program : program;
}
