#include "platform/diskfile.h"

#include "base/log.h"

#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace {

class DiskFile : public FileStream {
public:
    DiskFile(FILE* file, bool text, std::string part, std::string target)
        : file_(file), text_(text), part_(std::move(part)), target_(std::move(target)) {}
    ~DiskFile() override {
        if (!file_) return;
        std::fclose(file_);
        if (!target_.empty()) unlink(part_.c_str());
    }

    size_t read(void* to, size_t count) override {
        turn(Last::read);
        if (!text_) return std::fread(to, 1, count, file_);
        size_t done = 0;
        for (int byte; done < count && (byte = getByte()) >= 0;)
            static_cast<uint8_t*>(to)[done++] = static_cast<uint8_t>(byte);
        return done;
    }
    int getByte() override {
        turn(Last::read);
        const int byte = std::fgetc(file_);
        if (byte != '\r' || !text_) return byte;
        const int next = std::fgetc(file_);
        if (next == '\n') return next;
        if (next != EOF) std::ungetc(next, file_);
        return byte;
    }
    int ungetByte(int byte) override { return byte < 0 ? -1 : std::ungetc(byte, file_); }
    size_t write(const void* from, size_t count) override {
        turn(Last::write);
        const size_t done = std::fwrite(from, 1, count, file_);
        failed_ |= done < count;
        return done;
    }
    bool flush() override {
        failed_ |= std::fflush(file_) != 0;
        return !failed_;
    }
    bool seek(int64_t offset, SeekFrom from) override {
        constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
        last_ = Last::none;
        return fseeko(file_, offset, origins[static_cast<int>(from)]) == 0;
    }
    int64_t tell() override { return ftello(file_); }
    int64_t length() override {
        if (last_ == Last::write) failed_ |= std::fflush(file_) != 0;
        struct stat info {};
        return fstat(fileno(file_), &info) == 0 ? info.st_size : -1;
    }
    bool atEnd() override { return std::feof(file_) != 0; }
    bool close() override {
        if (!file_) return false;
        failed_ |= std::ferror(file_) != 0 && last_ == Last::write;
        failed_ |= std::fclose(std::exchange(file_, nullptr)) != 0;
        if (target_.empty()) return !failed_;
        if (!failed_ && std::rename(part_.c_str(), target_.c_str()) == 0) return true;
        unlink(part_.c_str());
        logLine("%s could not be written; the old file stays.", target_.c_str());
        return false;
    }

private:
    enum class Last { none, read, write };
    // The C library wants a seek between reading and writing.
    void turn(Last now) {
        if (last_ != Last::none && last_ != now) fseeko(file_, 0, SEEK_CUR);
        last_ = now;
    }

    FILE* file_;
    bool text_;
    std::string part_, target_;
    Last last_ = Last::none;
    bool failed_ = false;
};

}  // namespace

std::unique_ptr<FileStream> diskFile(FILE* file, bool text, std::string part, std::string target) {
    return std::make_unique<DiskFile>(file, text, std::move(part), std::move(target));
}
