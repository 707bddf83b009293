// The Workbench's closing and opening.
#include <vector>

#include "desktop.hpp"
#include "tasks.hpp"

// What one caller wants to hear of. It has to stay while unreplied is above zero, because each
// notice on its way points back here to count its reply.
struct ScreenNotify {
    NotifyTags wanted;
    int unreplied = 0;
};

namespace {

// Never deleted, so it can still be used while other statics are destroyed at exit.
std::vector<ScreenNotify*>& all()
{
    static auto& only = *new std::vector<ScreenNotify*>;
    return only;
}

// Made by tell_of_workbench and gone with its reply, so nobody may touch it after that.
struct notice final : ScreenNotifyMessage {
    ScreenNotify* to = nullptr;

    void reply() override
    {
        --to->unreplied;
        delete this;
    }
};

// The system's preferences, which change the Workbench's screen. As long as others have windows there, they ask for
// them to be closed.
class preferences {
public:
    // A program that goes from the screen to its window, port and task ends at task_, the same
    // address that other_tasks holds.
    preferences()
    {
        port_.mp_SigTask = &task_;
        question_.UserPort = &port_;
        screen_.FirstWindow = &question_;
        host::other_tasks().emplace("\xAB IPrefs \xBB", &task_);
    }
    void ask() { ask_until_ = host::now() + std::chrono::seconds(2); }
    Screen* shown() { return host::now() < ask_until_ ? &screen_ : nullptr; }

private:
    Task task_{};
    MsgPort port_;
    Window question_;
    Screen screen_;
    host::moment ask_until_{};
};

preferences& the_preferences()
{
    static auto& only = *new preferences;
    return only;
}

IntuitionBase_t base;

}  // namespace

IntuitionBase_t* const IntuitionBase = &base;

// Whether the screen is to be seen is settled here and holds until UnlockIBase.
std::uint32_t LockIBase(std::uint32_t)
{
    base.FirstScreen = the_preferences().shown();
    return 0;
}

void UnlockIBase(std::uint32_t)
{
    base.FirstScreen = nullptr;
}

ScreenNotify* StartScreenNotifyTagList(const NotifyTags& tags)
{
    if (host::desktop::find() == nullptr || tags.SNA_MsgPort == nullptr)
        return nullptr;
    return all().emplace_back(new ScreenNotify{tags});
}

bool EndScreenNotify(ScreenNotify* notices)
{
    if (notices->unreplied > 0)
        return false;
    std::erase(all(), notices);
    delete notices;
    return true;
}

// Zero matches no one's wishes, so it only starts the two seconds of asking and sends nothing.
void host::tell_of_workbench(std::uint32_t which)
{
    if (which == 0)
        the_preferences().ask();
    for (ScreenNotify* const one : all()) {
        if ((one->wanted.SNA_Notify & which) == 0)
            continue;
        auto* const message = new notice;
        message->snm_Class = which;
        message->to = one;
        // Counted before it is sent, so that a reply finds it counted.
        ++one->unreplied;
        PutMsg(one->wanted.SNA_MsgPort, message);
    }
}
