// What most sources that work on a setup include.
#pragma once

#include "widgets.h"

#include "framework/models/random_access_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_item.h"
