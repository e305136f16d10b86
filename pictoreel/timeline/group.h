#pragma once

#include "line.h"

namespace TimeLineEditing {

// The lines of one role, in the order in which they are shown. Indices that do not exist are ignored.
//
// The first line of some groups is the timeline's main line. It stays as long as the group and stays the first.
class BaseGroup : public TimeLineDataObject {
public:
    explicit BaseGroup(TimeLine* timeline, bool has_main_line = false)
        : has_main_line_(has_main_line)
        , timeline_(timeline)
    {
    }
    TimeLineObject* GetParent() override;

    // A group that is not enabled is neither played nor rendered.
    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);

    int GetLineCount() const { return lines_.GetSize(); }
    virtual BaseLine* GetLine(int index) const;
    int IndexOfLine(const BaseLine* line) const { return lines_.Find(line, &std::unique_ptr<BaseLine>::get); }
    bool IsMainLine(int index) const { return has_main_line_ && index == 0 && Has(index); }
    virtual BaseLine* AddLine() { return InsertLine(GetLineCount()); }
    virtual BaseLine* InsertLine(int index);
    // Gives the line to the caller.
    std::unique_ptr<BaseLine> RemoveLine(BaseLine* line);
    // The line ends at index `to`.
    void MoveLine(int from, int to);
    void ExchangeLines(int first, int second);
    // A main line is emptied.
    void RemoveAllLines();

    // On every line, by its own rules.
    bool InsertTime(double time, double duration);
    bool RemoveTime(double time, double duration);

    // Enabled and without lines.
    virtual void Reset();
    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    virtual std::unique_ptr<BaseLine> CreateLine() = 0;
    bool Has(int index) const { return index >= 0 && index < GetLineCount(); }

    Templates::CArray<std::unique_ptr<BaseLine>> lines_;
    bool enabled_ = true;
    bool const has_main_line_;
    TimeLine* timeline_;
};

// A group whose lines carry sound.
class BaseSourceLinesGroup : public BaseGroup {
public:
    using BaseGroup::BaseGroup;

    // In percent; 100 leaves the sound as it is.
    int32_t GetVolume() const { return volume_; }
    void SetVolume(int32_t volume);

    void Reset() override;
    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    int32_t volume_ = 100;
};

// A group of one kind of line.
template <class Line, class Base>
class LinesGroup final : public Base {
public:
    using Base::Base;

    Line* GetLine(int index) const override { return static_cast<Line*>(Base::GetLine(index)); }
    Line* AddLine() override { return static_cast<Line*>(Base::AddLine()); }
    Line* InsertLine(int index) override { return static_cast<Line*>(Base::InsertLine(index)); }

private:
    std::unique_ptr<BaseLine> CreateLine() override { return std::make_unique<Line>(this); }
};

}
