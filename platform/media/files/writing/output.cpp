/*
 * Writes a file in a temporary folder and moves it to its place once it is complete. Open comes
 * first, then any writes and seeks, then Commit.
 */
#include "output.h"

#include "platform/media/files/ffmpeg/handles.h"
#include "platform/media/video_file.h"

#include <cerrno>
#include <fcntl.h>

namespace media::files {
namespace {

base::Path Target(const base::Path& path)
{
    // A bare name has no parent path, so the path is made absolute before the folder is derived
    // from it.
    std::error_code none;
    return std::filesystem::absolute(base::FollowLinks(path), none);
}

}

FileOutput::FileOutput(const base::Path& path) : path_(Target(path)), folder_(path_.parent_path()) { }

HRESULT FileOutput::Open()
{
    if (folder_.Location().empty() || !path_.has_filename() || !base::CanBeReplaced(path_))
        return kFileNotWritable;
    base::Path const growing = folder_.Location() / path_.filename();
    file_ = base::Descriptor(open(growing.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
    return file_ ? S_OK : SystemResult();
}

HRESULT FileOutput::Write(const uint8_t* bytes, int count)
{
    std::string_view const content(reinterpret_cast<const char*>(bytes), count);
    return base::WriteAll(file_, content) ? S_OK : SystemResult();
}

int64_t FileOutput::Seek(int64_t offset, int whence)
{
    int64_t const place = lseek(file_.Number(), offset, whence);
    return place < 0 ? -errno : place;
}

HRESULT FileOutput::Commit()
{
    // Closing can report a late write error; the old file is then still untouched.
    if (!file_.Close())
        return SystemResult();
    base::Path const grown = folder_.Location() / path_.filename();
    // Replaces an existing file in one step, which needs both paths on the same file system.
    return rename(grown.c_str(), path_.c_str()) == 0 ? S_OK : SystemResult();
}

}
