#pragma once
// The disc writer: it lists the drives, puts files and folders together, and writes, verifies and erases discs.
//
// No call waits for a drive. The calls marked "starts" only begin an operation, and `operation` is other than 0 from
// then until it has ended; its result is `operationLastError`. A caller looks at `operation` from time to time, and
// begins nothing else before it is 0: meanwhile every starting call but WriteCancel answers kWriterBusy and does
// nothing.
//
//     auto writer = com::Create<CDataWriter3>();
//     writer->DetectDrives();                      // wait for operation 0 after this and after each of the following
//     writer->put_volumeFileSystem(disc::kDvdVideo);
//     writer->ItemAdd(com::Bstr("/home/me/album/").Get());
//     writer->put_volumeLabel(com::Bstr("Album").Get());
//     writer->WriteStart();                        // until operation 0 show sectorsWritten of sectorsEsitmated
//
// Who has no burner gets image files. The environment variable DISC_IMAGES names them, parted by ":" as in PATH, and
// each is a drive of its own, listed before the burners:
//
//     DISC_IMAGES=$HOME/Album.iso disctorch slideshow
//
// The drive holds an empty DVD-R. What is written to it becomes that file, and only when writing succeeded. Ejecting it
// puts in the next empty disc, "Album 2.iso"; a file that is there already is passed over and never touched. The
// drive's model is the name of the file.
//
// Beside the image there may be a file with ".drive" added to its name, for other discs and for trying out what can go
// wrong. Then the drive holds just that one disc, whose image is written, erased and read. Lines "name=value", all of
// them optional:
//
//     Type=512            one of the disc types below
//     State=0             one of the disc states; without it an image that is there is a closed disc
//     Inserted=1          0 after ejecting; 1 puts the disc in again
//     Capacity=2298496    in sectors
//     Speeds=1350 2700    in KB/s; writing then takes as long as on a disc
//     Vendor=  Model=
//     WriteError=59  WriteErrorSector=1000    writing fails there with this error
//     SpoiledSector=1000                      reads differently from what was written
//     EraseError=2                            erasing fails

#include "platform/com/dispatch.h"

namespace disc {

// What a starting call answers while an operation runs.
inline constexpr HRESULT kWriterBusy = Failure(0x800700AA);

// Values of `operationLastError`, beside those that a drive may name itself.
enum DiscWriterError : int32_t {
    kWriterDone = 0,
    kOperationFailed = 2,
    kNoDrives = 16,
    kDriveNotOpened = 17, // without a right to it, or it has gone
    kDriveBusy = 18, // another program uses it or files of its disc
    kWrongDisc = 55, // none, a used one, or one that cannot be written or erased
    kDiscTooSmall = 56,
    kWriteMethodUnknown = 58,
    kWritingFailed = 59, // also when the disk with the image file is full
    kNoChild = 3845,
    kNoNextItem = 3847,
    kImageNotMade = 3856, // a DVD-Video folder that is not whole, a file that changed while it was written
    kFileLeftOut = 3858, // what was added is not there, or parts of it cannot be read or lie outside of it
    kNothingToWrite = 3861,
    kCancelled = 7944,
    kVerifyFailed = 7948,
};

enum DiscType : int32_t {
    kNoDisc = 0,
    kCdRom = 2,
    kCdR = 4,
    kCdRw = 8,
    kDvdRom = 16,
    kDvdRam = 32,
    kDvdPlusR = 64,
    kUnknownDisc = 99,
    kDvdPlusRw = 128,
    kDvdR = 256,
    kDvdRw = 512,
    kDvdPlusRDouble = 1024,
    kBdRom = 2048,
    kBdR = 4096,
    kBdRe = 8192,
    kBdRDouble = 0x4000,
    kBdReDouble = 0x8000,
    kDvdPlusRwDouble = 0x10000,
    kDvdRDouble = 0x1000000,
};

enum class DiscFamily { Cd, Dvd, Bd };
enum class Writable { Never, Once, Again };

struct DiscKind {
    int32_t type;
    const char* name;
    DiscFamily family;
    Writable writable;
    double capacity; // in MB, to be reckoned with where the drive does not tell it
};
inline constexpr DiscKind kDiscKinds[] = {
    {kCdRom, "CD-ROM", DiscFamily::Cd, Writable::Never, 0},
    {kCdR, "CD-R", DiscFamily::Cd, Writable::Once, 702},
    {kCdRw, "CD-RW", DiscFamily::Cd, Writable::Again, 702},
    {kDvdRom, "DVD-ROM", DiscFamily::Dvd, Writable::Never, 0},
    {kDvdRam, "DVD-RAM", DiscFamily::Dvd, Writable::Again, 4362.24},
    {kDvdPlusR, "DVD+R", DiscFamily::Dvd, Writable::Once, 4362.24},
    {kDvdPlusRw, "DVD+RW", DiscFamily::Dvd, Writable::Again, 4362.24},
    {kDvdR, "DVD-R", DiscFamily::Dvd, Writable::Once, 4362.24},
    {kDvdRw, "DVD-RW", DiscFamily::Dvd, Writable::Again, 4362.24},
    {kDvdPlusRDouble, "DVD+R Double Layer", DiscFamily::Dvd, Writable::Once, 8140},
    {kDvdPlusRwDouble, "DVD+RW Double Layer", DiscFamily::Dvd, Writable::Again, 8140},
    {kDvdRDouble, "DVD-R Double Layer", DiscFamily::Dvd, Writable::Once, 8140},
    {kBdRom, "BD-ROM", DiscFamily::Bd, Writable::Never, 0},
    {kBdR, "BD-R", DiscFamily::Bd, Writable::Once, 23866},
    {kBdRe, "BD-RE", DiscFamily::Bd, Writable::Again, 23866},
    {kBdRDouble, "BD DoubleLayer-R", DiscFamily::Bd, Writable::Once, 47732},
    {kBdReDouble, "BD DoubleLayer-RE", DiscFamily::Bd, Writable::Again, 47732},
};

// Nothing without a disc, or for one that the drive does not know.
constexpr const DiscKind* FindDiscKind(int32_t type)
{
    for (auto& kind : kDiscKinds) {
        if (kind.type == type)
            return &kind;
    }
    return nullptr;
}
constexpr Writable WritableOf(int32_t type)
{
    const DiscKind* const kind = FindDiscKind(type);
    return kind ? kind->writable : Writable::Never;
}

enum DiscState : int32_t {
    kDiscEmpty = 0,
    kDiscOpen = 1,
    kDiscClosed = 2,
    kDiscFormattable = 3,
    kDiscStateUnknown = 4
};

enum WriterOperation : int32_t { kIdle = 0, kBusy = 1, kErasing = 514, kWriting = 515 };
enum WritePhase : int32_t {
    kNoPhase = 0,
    kPreparing = 101,
    kOpeningSession = 102,
    kWritingFiles = 104,
    kVerifying = 105,
    kClosingSession = 107,
    kCancelling = 110,
};

enum VolumeFileSystem : uint16_t { kData = 2, kDvdVideo = 3, kUdf = 4 };

}

struct IDataWriter3 : IUnknown {
    static constexpr GUID Iid = "{4E7B4B2A-0743-41F3-A0CD-3A94B4235E4A}"_guid;
    using Base = IUnknown;

    // A record of operations and errors is added to the file, which only its owner can read.
    virtual HRESULT put_logFileEnabled(VARIANT_BOOL enabled) = 0;
    virtual HRESULT put_logFileName(BSTR path) = 0;

    // Starts: lists the drives. All calls below then act on drive `driveNum`, which is 0 at first.
    virtual HRESULT DetectDrives() = 0;
    virtual HRESULT get_driveCount(uint16_t* count) = 0;
    virtual HRESULT get_driveNum(uint16_t* drive) = 0;
    // kWriterBusy while an operation runs.
    virtual HRESULT put_driveNum(uint16_t drive) = 0;
    // One letter, from D on, which a burner keeps while others come and go; empty when there is no such drive.
    virtual HRESULT get_driveLetter(BSTR* letter) = 0;
    virtual HRESULT get_driveVendor(BSTR* vendor) = 0;
    virtual HRESULT get_driveModel(BSTR* model) = 0;

    // Starts: from now on an event tells when there is another disc in the drive than the event before told of, or none
    // any more, or when another drive was chosen. It has been read by then. The first tells of a disc that is in
    // already.
    virtual HRESULT StartReciveMediaChange() = 0;

    // Starts: reads what disc is in the drive, also when it is mounted.
    virtual HRESULT Refresh() = 0;
    virtual HRESULT get_discType(int32_t* type) = 0;
    virtual HRESULT get_cdState(int32_t* state) = 0;
    // The disc holds so many sectors when it is empty. The second name says otherwise for the sake of old callers; the
    // first is 0 when the size is not known.
    virtual HRESULT get_cdATIPEnabled(int32_t* known) = 0;
    virtual HRESULT get_cdATIPVolumeMaxSizeBytes(int32_t* sectors) = 0;
    virtual HRESULT get_sectorSizeBytes(int32_t* size) = 0;
    // What earlier sessions hold; 0, for only empty discs are written.
    virtual HRESULT get_cdUsedSpaceBytes(int32_t* used) = 0;

    // Starts: lists the speeds at which the disc can be written, the slowest first. The fastest is chosen.
    virtual HRESULT DetectWriteSpeedsSet() = 0;
    virtual HRESULT get_writeSpeedCount(uint16_t* count) = 0;
    virtual HRESULT get_writeSpeedNum(uint16_t* speed) = 0;
    virtual HRESULT put_writeSpeedNum(uint16_t speed) = 0;
    // In KB/s.
    virtual HRESULT get_writeSpeedValue(int32_t* speed) = 0;

    // Choose it before adding. kDvdVideo wants the content of a folder that holds VIDEO_TS, in whatever case.
    virtual HRESULT get_volumeFileSystem(uint16_t* file_system) = 0;
    virtual HRESULT put_volumeFileSystem(uint16_t file_system) = 0;
    // Not needed: the image is made while it is written.
    virtual HRESULT put_volumePathToTempDirectory(BSTR folder) = 0;
    // Starts: empties the compilation.
    virtual HRESULT ItemDeleteAll() = 0;
    // Starts: adds a file or folder; of a folder whose path ends with "/" what it holds. Links inside it are followed
    // when they stay inside. After kFileLeftOut the rest was added.
    virtual HRESULT ItemAdd(BSTR path) = 0;
    // What the compilation takes on the disc, the second for progress.
    virtual HRESULT get_volumeImageSizeSectors(int32_t* sectors) = 0;
    virtual HRESULT get_sectorsEsitmated(int32_t* sectors) = 0;

    // A walk through the compilation, from the root that holds the added items. The moves start; after kNoChild and
    // kNoNextItem one stands where one stood.
    virtual HRESULT get_itemID(int32_t* id) = 0;
    virtual HRESULT ItemMoveToRoot() = 0;
    virtual HRESULT ItemMoveToChild() = 0;
    virtual HRESULT ItemMoveToNext() = 0;
    virtual HRESULT ItemMoveToParent() = 0;
    virtual HRESULT ItemMoveToID(int32_t id) = 0;
    // The path that was added, empty for the root.
    virtual HRESULT get_itemSource(BSTR* path) = 0;
    // 1 for one with children.
    virtual HRESULT get_itemType(uint16_t* type) = 0;

    // At most 32 bytes of it fit on a disc.
    virtual HRESULT put_volumeLabel(BSTR label) = 0;
    // 0 closes the disc, 3 leaves it open where disc and drive allow that.
    virtual HRESULT put_cdWriteClosed(int32_t how) = 0;
    // "cdVerification" (VT_BOOL): what was written is read back and compared. Others are kept and change nothing.
    virtual HRESULT SetAdditionalParam(BSTR name, VARIANT value) = 0;
    // Those that were set; "Support Joliet", 1; "Disc ID", a text that no other used disc has, as of the last Refresh;
    // and "Last Reason", which tells more of `operationLastError` where more is known, such as the name of a file.
    virtual HRESULT GetAdditionalParam(BSTR name, VARIANT* value) = 0;

    // Starts: unmounts and erases the disc, whatever it holds; but not for a compilation that could not be written
    // afterwards. 1 erases only what makes it look used.
    virtual HRESULT EraseStart(int32_t fast) = 0;
    // Starts: unmounts an empty disc and writes the compilation to it, with what has come into its folders since they
    // were added. Fails with kFileLeftOut before the disc is touched when an item has gone or something else would have
    // to be left out.
    virtual HRESULT WriteStart() = 0;
    // Ends writing or verifying with kCancelled; the operation goes on until the drive has stopped. Erasing cannot be
    // cancelled, nor can closing the disc, which begins when all sectors are written.
    virtual HRESULT WriteCancel() = 0;

    virtual HRESULT get_operation(int32_t* operation) = 0;
    virtual HRESULT get_writePhase(int32_t* phase) = 0;
    // Begins at 0 again when verifying begins.
    virtual HRESULT get_sectorsWritten(int32_t* sectors) = 0;
    // What is being written, or empty.
    virtual HRESULT get_itemProcessingPath(BSTR* path) = 0;
    virtual HRESULT get_operationLastError(int32_t* error) = 0;

    // These start.
    virtual HRESULT TrayUnlock() = 0;
    virtual HRESULT Eject() = 0;
};

struct _IDataWriter3Events {
    static constexpr GUID Iid = "{EC5AEBC7-D735-48B2-A03C-B24C582E19E4}"_guid;
    // Without arguments, and only while no operation runs. It comes on a thread of the writer: a window posts it to its
    // own and returns at once, for until then no operation begins.
    static constexpr DISPID kOnMediaChange = 1;
};

struct CDataWriter3 {
    static constexpr GUID Clsid = "{0F263221-5ACB-42DE-9FE8-4735C026CB50}"_guid;
    using Interface = IDataWriter3;
};
