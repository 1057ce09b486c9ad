// Jobs that each have a process of their own: the game runs only once in a process, and a crash
// spoils only one job.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

size_t apartWorkerCount();  // the cores, or what VARKESH_JOBS says

// What each job has returned, and nothing for one that has crashed. The caller must have no
// threads.
std::vector<std::optional<std::string>> apartRun(size_t count,
                                                 const std::function<std::string(size_t)>& job);
