#pragma once
// Burners that only this process has. Whoever links this library, and all libraries that it loads, find them at
// /dev/sr0, /dev/sr1 and so on, and talk to them as to real ones.

#include <atomic>
#include <string>

class EmulatedBurner {
public:
    // It is plugged in while the object lives.
    explicit EmulatedBurner(int number = 0);
    ~EmulatedBurner();
    EmulatedBurner(const EmulatedBurner&) = delete;

    enum Kind { CdRw = 0x0A, DvdR = 0x11, DvdRw = 0x14, DvdPlusRw = 0x1A }; // as drives number them
    // A new disc, or a used one that holds something. The capacity is in sectors.
    void PutIn(Kind kind, const std::string& content = {}, int capacity = 2295104);
    std::string Content() const;
    // Mounts the disc as a desktop does, as long as this file is there.
    void Mount(const std::string& file);
    bool IsMounted() const;
    // How often it was left without work.
    std::atomic<int> spin_downs = 0;

    // Faults and habits.
    std::atomic<int> bad_sector = -1; // cannot be written
    std::atomic<bool> unreadable = false; // is the disc
    std::atomic<bool> forbidden = false; // for the person who runs this process
    // Offers, as many do, to write a DVD-RW bit by bit that was erased quickly, and refuses it then.
    std::atomic<bool> promises_too_much = false;

    // What the system's calls do with the device.
    int Open(int flags) const;
    bool IsOpenAs(int file) const;
    int Control(unsigned long request, void* argument);

private:
    struct Sense {
        unsigned char key = 0, code = 0, qualifier = 0;
    };
    Sense Execute(const unsigned char* command, unsigned char* data, size_t size);
    Sense Write(int first, const unsigned char* data, size_t size);
    std::string Answer(const unsigned char* command) const;
    bool IsOverwritable() const { return kind_ == DvdPlusRw; }

    int const number_;
    int const device_;

    bool tray_open_ = true;
    Kind kind_ = DvdR;
    int capacity_ = 0;
    std::string content_;
    std::string mount_;
    bool erased_quickly_ = false;
    enum State { kBlank, kOpen, kClosed } state_ = kBlank; // as drives number them
    bool at_once_ = false; // the way of writing that was chosen
    int announced_ = 0; // sectors that will be written so
};
