/*
 * Defines which combinations of steps the build tool can run, and how the steps of a build depend
 * on each other. `JwxPipeline` keeps the user's choice as bits and adds the steps that others
 * require. Its `workflow()` gives the value that the table is searched for.
 */
#include "sim/project/jwx_workflow.h"

#include <algorithm>

namespace {

using enum JwxWorkflow;

struct WorkflowRow {
    JwxWorkflow workflow;
    const char* word;
    bool producesPackage = false;
    bool deploys = false;
};

// Rows are compared as whole values, not bit by bit, because the single commands share bits with
// the steps: `Configure` is 17, which is also `Doctor | Matlab`.
constexpr WorkflowRow workflowRows[] = {
    {Doctor, "doctor"},
    {Configure, "configure"},
    {ConfigureFresh, "configure"},
    {Clean, "clean"},
    {Ipc, "ipc"},
    {Codegen, "codegen"},
    {Stage, "stage"},
    {Matlab, "matlab"},
    {Compile, "compile", true},
    {Matlab | Compile, "matlab+compile", true},
    {Embed, "embed"},
    {Deploy, "deploy", false, true},
    {Compile | Embed, "compile+embed", true},
    {Matlab | Compile | Embed, "matlab+compile+embed", true},
    {Embed | Deploy, "embed+deploy", false, true},
    {Compile | Embed | Deploy, "compile+embed+deploy", true, true},
    {Matlab | Compile | Embed | Deploy, "matlab+compile+embed+deploy", true, true},
    {Build, "build", true},
    {Build | Embed, "build+embed", true},
    {Build | Embed | Deploy, "build+embed+deploy", true, true},
};

WorkflowRow rowOfWorkflow(JwxWorkflow workflow) {
    const auto* const row = std::ranges::find(workflowRows, workflow, &WorkflowRow::workflow);
    return row == std::end(workflowRows) ? WorkflowRow{workflow, nullptr} : *row;
}

} // namespace

const char* commandWord(JwxWorkflow workflow) {
    return rowOfWorkflow(workflow).word;
}

bool producesPackage(JwxWorkflow workflow) {
    return rowOfWorkflow(workflow).producesPackage;
}

bool isDeploying(JwxWorkflow workflow) {
    return rowOfWorkflow(workflow).deploys;
}

bool JwxPipeline::isForced(JwxWorkflow step) const {
    if (step == Matlab) return has(Build);
    // `has()` is true if at least one of the given bits is set, so either `Embed` or `Deploy` is
    // enough here.
    if (step == Compile) return has(Build) || (has(Matlab) && has(Embed | Deploy));
    return step == Embed && has(Compile) && has(Deploy);
}

void JwxPipeline::set(JwxWorkflow step, bool isOn) {
    if (has(step) == isOn) return;
    // Must be read before the loop below switches on both steps for `Build`.
    if (step == Build && isOn) remembered = steps & fullBuild;
    if (step == Build && !isOn) steps = (steps & ~fullBuild) | remembered;
    steps ^= uint32_t(step);
    // The order matters, as one forced step can force the next: `Matlab | Deploy` is 9, `Compile`
    // makes it 11, and only then does `Embed` make it 15. The loop also restores a forced step
    // that was just switched off.
    for (const JwxWorkflow each : {Matlab, Compile, Embed})
        if (isForced(each)) steps |= uint32_t(each);
}

JwxWorkflow JwxPipeline::workflow() const {
    // The table's rows for `Build` lack the two steps that it replaces, so the initial 47 becomes
    // 44, which is `Build | Embed | Deploy`.
    return JwxWorkflow(has(Build) ? steps & ~fullBuild : steps);
}
