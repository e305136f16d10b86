#pragma once

#include <filesystem>

namespace slideshow {

// Lets a new VIDEO_TS folder take the place of the old one in a single step, so that one of them is there whole,
// whatever fails and even when the program is killed. What others have put into the old folder comes along. All that
// fails throws std::filesystem::filesystem_error.
class Replacement {
public:
    // The old folder, or where it should be.
    explicit Replacement(const std::filesystem::path& videos);

    // The new folder waits there: beside the old one, and safe from whoever clears up.
    const std::filesystem::path& WaitingPlace() const { return waiting_; }
    // Throws when the old folder, or what others have put into it, may not be moved.
    void CheckThatOldCanGo() const;
    // Waits until the new folder is safely on the disk. Without this a power cut could take its content after the old
    // one has gone.
    static void Sync(const std::filesystem::path& made);
    // When this fails, the old folder is as it was, or the waiting place has what it lacks.
    void Exchange(const std::filesystem::path& made) const;
    // Ends what a killed or failed exchange has left, if anything.
    void CleanUp() const;

private:
    void TakePlace(const std::filesystem::path& spare) const;

    std::filesystem::path const place_; // without links
    std::filesystem::path const waiting_;
};

}
