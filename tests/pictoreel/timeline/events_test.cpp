/*
 * Checks in which order receivers are told of changes, and that they may come, go and be deleted
 * during a notification. The first test uses a dispatcher with a small interface of its own, whose
 * listeners add their letter to one shared string. The others attach a recorder to a timeline,
 * edit it and compare the text taken from the recorder, where + and - enclose a change and may
 * nest.
 */
#include "recorder.h"
#include "text.h"

#include <gmock/gmock.h>

namespace TimeLineEditing {
namespace {

struct IListener {
    virtual void Hear(int number) = 0;
};
using Dispatcher = EventsDispatcher<IListener>;

std::string heard;

// Does something once it hears.
struct Listener final : IListener {
    Listener(char name, std::function<void()> action = [] { }) : name(name), action(action) { }
    void Hear(int) override
    {
        // The name is noted before the action runs, because the action may delete this listener
        // and nothing of it can be used afterwards.
        heard += name;
        action();
    }
    char name;
    std::function<void()> action;
};

}

TEST(Events, ReceiversMayComeAndGoWhileTheyAreTold)
{
    Dispatcher dispatcher;
    Listener last('l'), late('n');
    Listener leaving('a', [&] { dispatcher.RemoveReceiver(&leaving); });
    auto* dying = new Listener('d');
    // Set after construction because the action needs the pointer. It leaves the dispatcher before
    // it is deleted, so that no dead receiver stays in the list.
    dying->action = [&] {
        dispatcher.RemoveReceiver(dying);
        delete dying;
    };
    Listener busy('b', [&] {
        dispatcher.RemoveReceiver(&last);
        dispatcher.AddReceiver(&late, true);
    });
    EXPECT_TRUE(dispatcher.AddReceiver(dying, true));
    EXPECT_TRUE(dispatcher.AddReceiver(&leaving));
    EXPECT_TRUE(dispatcher.AddReceiver(&busy));
    EXPECT_TRUE(dispatcher.AddReceiver(&last));
    EXPECT_FALSE(dispatcher.AddReceiver(&busy, true));
    EXPECT_FALSE(dispatcher.AddReceiver(nullptr));

    heard.clear();
    dispatcher.Notify(&IListener::Hear, 1);
    // The removed l is no longer told, while n, added during this round, still is. The flag true
    // puts n at the front, so the next round begins with it and ends with b.
    EXPECT_EQ(heard, "dabn");
    dispatcher.Notify(&IListener::Hear, 1);
    EXPECT_EQ(heard, "dabnnb");
}

TEST(Events, TellWhatALineDoes)
{
    TimeLine timeline;
    Recorder recorder;
    EffectLine* const line = timeline.GetTextGroup()->AddLine();
    EffectLine* const other = timeline.GetTextGroup()->AddLine();
    auto added = std::make_unique<EffectLineObject>();
    added->SetEnd(1000);
    // The pointer is kept because the first edit moves the ownership into the line, and later
    // edits need the object.
    BaseLineObject* const object = added.get();
    timeline.GetEventsDispatcher()->AddReceiver(&recorder);

    struct {
        std::function<void()> edit;
        const char* told;
    } const cases[] = {
        {[&] { line->InsertObject(std::move(added), 500); }, "+Update +ObjectInsert -ObjectInsert -Update"},
        {[&] { other->InsertObject(object, 200); },
            "+Update +Update +ObjectRemove -ObjectRemove -Update +ObjectInsert -ObjectInsert -Update"},
        {[&] { object->SetEnd(3000); }, "+Update +ObjectEndChange -ObjectEndChange -Update"},
        {[&] { other->SplitAt(1500); },
            "+Update +ObjectEndChange -ObjectEndChange +ObjectInsert -ObjectInsert -Update"},
        {[&] { other->InsertTime(0, 10); }, "+Update +ObjectMove -ObjectMove +ObjectMove -ObjectMove -Update"},
        {[&] { timeline.GetTextGroup()->ExchangeLines(1, 1); }, "+LineExchange -LineExchange"},
        {[&] { object->Delete(); }, "+Update +ObjectRemove -ObjectRemove -Update"},
        {[&] { line->Delete(); }, "+Update -Update +LineRemove -LineRemove"},
        {[&] { timeline.GetMarkers()->AddMarker()->SetTime(5); },
            "+MarkerInsert -MarkerInsert +MarkerChange -MarkerChange"},
        {[&] { timeline.GetMarkers()->RemoveTime(0, 5); }, "+Update +MarkerChange -MarkerChange -Update"},
        {[&] { timeline.GetMarkers()->InsertTime(9, 0); }, "+Update -Update"},
        {[&] { other->SetLocked(true); }, "+LineChange -LineChange"},
        {[&] { other->SplitAt(1600); }, ""},
    };
    // The edits build on each other and must run in this order. The split at 1500 leaves a second
    // piece that is moved on by 10 and still covers 1600, so the last split is silent because the
    // line is locked.
    for (auto& c : cases) {
        recorder.Take();
        c.edit();
        EXPECT_EQ(recorder.Take(), c.told);
    }
    // The recorder is destroyed before the timeline, as it was declared later, so it has to be
    // removed first.
    timeline.GetEventsDispatcher()->RemoveReceiver(&recorder);
}

TEST(Events, NestWhileAnObjectLoads)
{
    TimeLine timeline;
    Recorder recorder;
    auto added = std::make_unique<EffectLineObject>();
    Effect* const effect = added->GetEffects()->Add();
    effect->SetProperty("a", com::Variant::Int(1));
    timeline.GetTextGroup()->AddLine()->AddObject(std::move(added));
    timeline.GetEventsDispatcher()->AddReceiver(&recorder);

    effect->GetMask()->CopyFrom(Mask(nullptr));
    EXPECT_EQ(recorder.Take(), "+MaskChange +MaskChange -MaskChange +DataChange -DataChange -MaskChange");
    Load(*effect, "<node><Properties><Property varianttype='3' b='2'/></Properties></node>");
    EXPECT_EQ(recorder.Take(),
        "+EffectChange +EffectChange -EffectChange +MaskChange -MaskChange +DataChange -DataChange "
        "+EffectChange -EffectChange -EffectChange");
    // The list owns the effect and is emptied by this load, so effect must not be used after it.
    Load(*static_cast<EffectList*>(effect->GetParent()), "<node/>");
    EXPECT_EQ(recorder.Take(), "+Update +Update +EffectRemove -EffectRemove -Update +DataChange -DataChange -Update");
    timeline.GetEventsDispatcher()->RemoveReceiver(&recorder);
}

}
