#pragma once

#include "pictoreel/timeline/data/object.h"

#include <memory>

namespace TimeLineEditing {

// One clip on one line: it takes up the time from its begin to its end, in milliseconds.
//
// An object on a line belongs to that line, which decides about every change of its range; one on no line belongs to
// whoever holds its unique_ptr. Times are set in whole milliseconds; what a project says is taken as it is.
class BaseLineObject : public TimeLineDataObject {
public:
    TimeLineObject* GetParent() override;
    // Null for an object on no line.
    BaseLine* GetLine() const { return line_; }
    // The place on the line, -1 on no line.
    int GetIndex() const;

    double GetBegin() const { return begin_; }
    double GetEnd() const { return end_; }
    double GetDuration() const { return end_ - begin_; }
    void SetBegin(double time);
    void SetEnd(double time);
    void MoveBy(double delta);

    // Gives the object to the caller; nothing when the line is locked, or when there is none.
    std::unique_ptr<BaseLineObject> RemoveFromLine();
    // Takes the object off its line and destroys it. On a locked line it stays.
    void Delete() { RemoveFromLine(); }
    // A copy on no line.
    virtual std::unique_ptr<BaseLineObject> Clone() const;

    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

    // How far the range may be changed, apart from what the line says.
    virtual void LimitBegin(double& time) const;
    virtual void LimitEnd(double& time) const;

protected:
    template <class Kind>
    static std::unique_ptr<BaseLineObject> CloneOf(const Kind& object)
    {
        auto clone = std::make_unique<Kind>();
        clone->CopyFrom(object);
        return clone;
    }

    // These change the range without asking or telling anybody.
    friend class BaseLine;
    virtual void StoreBegin(double time);
    virtual void StoreEnd(double time);
    void Shift(double delta);
    // The object was cut to what lay between two fractions of it. What is timed in fractions stays where it was.
    virtual void NarrowTo(double /*begin*/, double /*end*/) { }

private:
    void TellLine();

    BaseLine* line_ = nullptr;
    int index_ = -1;
    // How many objects of the same begin stood before this one on the line that it left, until it is moved.
    int32_t former_place_ = 0;
    double begin_ = 0;
    double end_ = 0;
};

}
