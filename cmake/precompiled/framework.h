// What nearly every source includes. A change to any of these compiles everything again, so a header belongs here only
// if it would do that anyway.
#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <bit>
#include <charconv>
#include <chrono>
#include <cmath>
#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <ranges>
#include <set>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <variant>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/guarded_object.h"
#include "framework/base/listener_list.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/base/translate.h"
#include "framework/models/variant.h"
