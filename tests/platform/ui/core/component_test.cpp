/*
 * Checks how components own, outlive and delete one another, and how timers tick on the main
 * clock. Part writes its name into a list shared by the test as it is destroyed, so the order of
 * deaths can be compared as plain text. The timer tests move Clock::Main() by hand and measure
 * from a start taken in the test, because the clock keeps its time from one test to the next.
 */
#include "platform/ui/core/clock.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

using testing::ElementsAre;

class Part : public TComponent {
public:
    Part(TComponent* owner, std::vector<std::string>& deaths, std::string name) : TComponent(owner), deaths_(deaths)
    {
        Name = std::move(name);
    }
    // The body of a derived destructor runs before that of TComponent. Owned parts can therefore
    // stand ahead of their owner in the list only if they were deleted before the owner's
    // destructor began.
    ~Part() override { deaths_.push_back(Name); }
    void Hear(TComponent*) { heard++; }

    int heard = 0;

protected:
    std::vector<std::string>& deaths_;
};

struct Holder : Part {
    using Part::Part;
    // The base Part is built before this member, so deaths_ is already bound here.
    Part member{this, deaths_, "member"};
};

TEST(Component, OwnedOnesGoFirstAndTheLastMadeBeforeTheOthers)
{
    std::vector<std::string> deaths;
    auto* owner = new Part(nullptr, deaths, "owner");
    new Part(owner, deaths, "first");
    new Part(new Part(owner, deaths, "second"), deaths, "of second");
    // The search ignores case. Deleting the part early also takes it from its owner, or its name
    // would appear twice.
    delete owner->FindComponent("FIRST");
    delete owner;
    EXPECT_THAT(deaths, ElementsAre("first", "of second", "second", "owner"));
}

TEST(Component, MembersAndLocalsGoWithTheirScope)
{
    std::vector<std::string> deaths;
    Part* owner = new Holder(nullptr, deaths, "owner");
    // The owner dies first here, so it has to let go of this part without deleting it: the stack
    // does that at the end of the test, while deaths still exists.
    Part local(owner, deaths, "local");
    delete owner;
    EXPECT_THAT(deaths, ElementsAre("member", "owner"));
    EXPECT_EQ(local.Owner(), nullptr);
}

TEST(Component, DeletedInItsOwnEventItLeavesAtOnceAndStaysInMemoryUntilTheHandlerReturns)
{
    std::vector<std::string> deaths;
    Part owner(nullptr, deaths, "owner");
    auto* sender = new Part(&owner, deaths, "sender");
    auto* owned = new Part(sender, deaths, "owned");
    Ref<Part> const reference = sender;
    TNotifyEvent const event(sender, &Part::Hear);

    // While a handler runs, deleted components are only marked: the second delete changes nothing,
    // FreeDeletedComponents() destroys nothing, and sender can still be read. Yet owner, owned
    // parts and references have already let go of it, and events no longer reach it.
    TNotifyEvent([&](TComponent* dying) {
        delete dying;
        delete dying;
        FreeDeletedComponents();
        EXPECT_EQ(sender->heard, 0);
        EXPECT_EQ(owned->Owner(), nullptr);
        EXPECT_THAT(owner.Components(), ElementsAre());
        EXPECT_EQ(static_cast<Part*>(reference), nullptr);
        event(dying);
    })(sender);
    EXPECT_EQ(sender->heard, 0);
    EXPECT_THAT(deaths, ElementsAre());
    FreeDeletedComponents();
    EXPECT_THAT(deaths, ElementsAre("owned", "sender"));
}

TEST(Component, AFailedConstructionLeavesNothingBehind)
{
    struct Failing : TComponent {
        // TComponent is complete when this is thrown, so its destructor runs and has to take the
        // object off the owner's list.
        explicit Failing(TComponent* owner) : TComponent(owner) { throw 1; }
    };
    TComponent owner(nullptr);
    EXPECT_THROW(new Failing(&owner), int);
    EXPECT_TRUE(owner.Components().empty());
}

template <class T>
class Box : public TComponent {
    using TComponent::TComponent;
};

TEST(Component, KnowsTheNameOfItsOwnClass)
{
    std::vector<std::string> deaths;
    EXPECT_EQ(TTimer(nullptr).ClassName(), "TTimer");
    EXPECT_EQ(Part(nullptr, deaths, "").ClassName(), "Part");
    // The full spelling of std::string differs between standard libraries, so only the start is
    // compared.
    EXPECT_EQ(Box<std::string>(nullptr).ClassName().substr(0, 4), "Box<");
}

class Times {
public:
    explicit Times(TTimer& timer)
    {
        // The handler keeps the address of this object, so the clock must not move on with the
        // timer after Times is gone.
        timer.OnTimer = [this](TComponent*) { ticks.push_back(Clock::Main().Now() - start); };
    }
    Milliseconds const start = Clock::Main().Now();
    std::vector<Milliseconds> ticks;
};

TEST(Clock, TicksComeAtTheirTimesAndALateOneOnce)
{
    TTimer timer(nullptr);
    timer.SetInterval(100);
    Times times(timer);
    Clock::Main().Advance(99);
    // Setting the same interval again must not restart the wait, or the first tick would come at
    // 199 instead of 100.
    timer.SetInterval(100);
    Clock::Main().Advance(201);
    EXPECT_THAT(times.ticks, ElementsAre(100, 200, 300));

    times.ticks.clear();
    // The jump from 300 to 950 passes the ticks due at 400 to 900. One is delivered, under its own
    // time 400, and the next wait counts from 950, which gives 1050.
    Clock::Main().MoveTo(times.start + 950);
    Clock::Main().Advance(100);
    EXPECT_THAT(times.ticks, ElementsAre(400, 1050));
}

TEST(Clock, ATimerStandsStillWhenNobodyListensOrItIsOff)
{
    TTimer timer(nullptr);
    timer.SetInterval(100);
    Clock::Main().Advance(250);
    EXPECT_EQ(Clock::Main().NextDue(), std::nullopt);

    // The wait begins when a handler is set: the 250 that passed before do not count, and the
    // first tick comes 100 later.
    Times times(timer);
    Clock::Main().Advance(100);
    EXPECT_THAT(times.ticks, ElementsAre(100));
    timer.SetEnabled(false);
    Clock::Main().Advance(1000);
    EXPECT_THAT(times.ticks, ElementsAre(100));
}

TEST(Clock, ATickMayChangeOrDeleteItsTimer)
{
    Milliseconds const start = Clock::Main().Now();
    std::vector<Milliseconds> ticks;
    auto* timer = new TTimer(nullptr);
    timer->SetInterval(600);
    // The new interval counts from the running tick: 600, then 650 and 700. The third tick deletes
    // the timer inside its own event, so its memory stays until FreeDeletedComponents().
    timer->OnTimer = [&](TComponent*) {
        ticks.push_back(Clock::Main().Now() - start);
        timer->SetInterval(50);
        if (ticks.size() == 3)
            delete timer;
    };
    Clock::Main().Advance(2000);
    EXPECT_THAT(ticks, ElementsAre(600, 650, 700));
    FreeDeletedComponents();
}

}
}
