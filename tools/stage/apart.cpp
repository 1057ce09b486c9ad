#include "tools/stage/apart.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

using Results = std::vector<std::optional<std::string>>;

struct Worker {
    size_t job;
    std::FILE* report;
};

// It ends with exit, which lets the sanitizer look for leaks.
[[noreturn]] void tellAndEnd(const std::string& result, std::FILE* report) {
    const bool told = std::fwrite(result.data(), 1, result.size(), report) == result.size();
    std::exit(told && std::fflush(nullptr) == 0 ? 0 : 1);
}

void collect(std::map<pid_t, Worker>& workers, Results& results) {
    int status = 0;
    const auto ended = workers.extract(wait(&status));
    if (!ended) return;
    const auto [job, report] = ended.mapped();
    if (status == 0) {
        std::string& result = results[job].emplace();
        std::rewind(report);
        for (int byte; (byte = std::getc(report)) != EOF;) result += char(byte);
    }
    std::fclose(report);
}

}  // namespace

size_t apartWorkerCount() {
    const char* const jobs = std::getenv("VARKESH_JOBS");
    return size_t(std::max(1, jobs ? std::atoi(jobs) : int(std::thread::hardware_concurrency())));
}

Results apartRun(size_t count, const std::function<std::string(size_t)>& job) {
    Results results(count);
    std::map<pid_t, Worker> workers;
    for (size_t i = 0; i < count; ++i) {
        while (workers.size() >= apartWorkerCount()) collect(workers, results);
        std::fflush(nullptr);
        std::FILE* const report = std::tmpfile();
        if (!report) continue;
        const pid_t pid = fork();
        if (pid == 0) tellAndEnd(job(i), report);
        if (pid > 0)
            workers[pid] = {i, report};
        else
            std::fclose(report);
    }
    while (!workers.empty()) collect(workers, results);
    return results;
}
