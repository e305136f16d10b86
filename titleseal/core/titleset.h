#pragma once

#include "platform/base/files.h"
#include "platform/dvd/ifo.h"

namespace titleseal {

// A title set of the folder as it was found, and the same one rebuilt.
class CTitlesetRecord {
public:
    CTitlesetRecord(base::Path folder, int number) : folder_(std::move(folder)), number_(number) { }

    void SetPartPresent(int part);
    // Whether the title's parts follow each other without a gap; the menu's part 0 may be missing.
    bool PartsComplete() const;
    base::Path IfoPath() const;

    bool Load();
    const dvd::TitleSet& Source() const { return source_; }

    // Notes where each title's chapters begin; without that there is nothing to rebuild from.
    bool RecordChapters();

    // Gives each title one program chain, with a program for each chapter, and menus that lead back to the disc's title
    // menu of so many pages. Nothing when a title cannot be told in that form without loss.
    std::optional<dvd::TitleSet> Rebuild(size_t menu_pages) const;

private:
    // Counted from 0.
    struct ChapterEntry {
        size_t pgc;
        size_t cell;
    };
    using ChapterEntries = std::vector<ChapterEntry>;

    std::optional<dvd::Pgc> RebuildTitle(size_t title, size_t menu_pages) const;
    bool CopyChapterCells(size_t title, dvd::Pgc& target) const;
    size_t ChapterEndCell(const ChapterEntries& chapters, size_t chapter) const;
    size_t CellsOfTitle(size_t title) const;
    dvd::TimeMap TimeMapOf(const dvd::Pgc& rebuilt, const ChapterEntries& chapters) const;

    base::Path folder_;
    int number_;
    std::vector<bool> parts_;
    dvd::TitleSet source_;
    std::vector<ChapterEntries> chapters_;
};

}
