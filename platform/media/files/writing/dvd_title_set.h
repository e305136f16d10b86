#pragma once

#include "output.h"

#include "platform/base/process.h"
#include "platform/xml/document.h"

#include <cerrno>
#include <future>
#include <optional>
#include <string>
#include <vector>

namespace media::files {

struct DvdSettings {
    // 0 takes the next free one.
    int32_t title_set = 0;
    // Makes the folder's subfolder VIDEO_TS, unless the folder itself is so named.
    bool prepare_folder = true;
    std::vector<double> chapters; // ms
    bool pal = true;
    bool wide = false;
    size_t sub_pictures = 0;
};

// Makes one title set of a DVD-Video folder out of an MPEG program stream. The stream goes straight to the program
// "dvdauthor", which fills in its navigation; the finished files are then moved into the folder, and its table of
// contents is made anew. Other title sets are not touched.
class DvdTitleSet final : public Output {
public:
    DvdTitleSet(const base::Path& folder, const DvdSettings& settings);
    ~DvdTitleSet() override;

    HRESULT Open();
    HRESULT Write(const uint8_t* bytes, int count) override;
    int64_t Seek(int64_t, int) override { return -ESPIPE; }
    HRESULT Commit() override;
    void Abort() override { author_->End(); }

private:
    // A file's way from one place to another.
    struct Move {
        base::Path from;
        base::Path to;
    };

    HRESULT Send();
    std::string TitleSetXml() const;
    base::Path Palette() const { return private_->Location() / "palette.rgb"; }
    xml::Node AddVideo(xml::Node parent) const;
    HRESULT AuthorContents();
    std::vector<Move> PlanMoves() const;
    HRESULT MoveAll(const std::vector<Move>& moves) const;
    void BringBackReplacedFiles() const;
    // Why dvdauthor could not be started.
    static HRESULT StartFailure(std::error_code error);
    // Why it did not write everything.
    HRESULT AuthoringFailure(int exit_code) const;

    DvdSettings settings_;
    base::Path root_; // holds VIDEO_TS and AUDIO_TS
    base::Path video_;
    std::vector<base::Path> made_folders_; // the inner ones first
    std::optional<base::TempFolder> private_;
    base::Descriptor stream_;
    std::vector<uint8_t> unsent_;
    uintmax_t sent_ = 0;
    std::optional<base::Process> author_;
    std::future<void> listener_; // reads what dvdauthor says, which else would have to wait
    bool committed_ = false;
};

}
