#include "app/shell/model_packages.h"

#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "framework/services/paths.h"
#include "setup/model/installed_model.h"
#include "setup/panels/app_panel.h"
#include "setup/panels/current_setup.h"
#include "sim/packages/model_commands.h"
#include "widgets/core/frame.h"

using quor::String;

namespace {

bool isModelEditable() {
    return canChangeModel(CurrentSetup::instance().get().get());
}

bool isModelReloadable() {
    return isModelEditable() && !modelPackagePath(*CurrentSetup::instance().get()).empty();
}

void showModelPage(Shell& shell) {
    if (shell.pages.selectPageByName("setup")) shell.pages.currentPage()->selectPageByName("jwx_model");
}

} // namespace

void addModelPackages(Shell& shell) {
    const auto models = std::make_shared<ModelCommands>(ModelCommands::Host{
        .window = &shell.window,
        .showModelPage = [&shell] { showModelPage(shell); },
    });
    MainFrameActions& actions = shell.actions;
    actions.add(
        "importModel", "folder-open", [models] { models->loadModelPackage(); }, isModelEditable);
    actions.add(
        "reloadModel", "refresh", [models] { models->reloadModelPackage(); }, isModelReloadable);
    actions.add(
        "removeModel", "delete", [models] { models->removeModelPackage(); }, isModelEditable);
    actions.add("jwxProjectTools", "folder-open", [models] { models->showModelProject(); });
    shell.openers.add({[](const String& path) { return quor::hasExtension(path, "jwxmodel"); },
                       [models](const String& path) { models->installModelPackage(path); }});
    shell.closeChecks.emplace_back([models] { return models->mayClose(); });
}
