// The Workbench's closing and opening.
#include <algorithm>
#include <vector>

#include "desktop.hpp"

struct ScreenNotify {
    NotifyTags wanted;
    int unreplied = 0;
};

namespace {

std::vector<ScreenNotify*>& all()
{
    static auto& only = *new std::vector<ScreenNotify*>;
    return only;
}

struct notice final : ScreenNotifyMessage {
    ScreenNotify* to = nullptr;

    void reply() override
    {
        --to->unreplied;
        delete this;
    }
};

}  // namespace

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

void host::tell_of_workbench(std::uint32_t which)
{
    for (ScreenNotify* const one : all()) {
        if ((one->wanted.SNA_Notify & which) == 0)
            continue;
        auto* const message = new notice;
        message->snm_Class = which;
        message->to = one;
        ++one->unreplied;
        PutMsg(one->wanted.SNA_MsgPort, message);
    }
}
