// How the world looks on the wire, to the person who looks.
#pragma once

#include "tl_value.hpp"
#include "world.hpp"

class view {
public:
    view(world& all, const person& who) : all_(all), who_(who) {}

    // The chat that an InputPeer names. Throws a refusal when it isn't there for this person.
    chat& chat_of(const tl::value& input_peer);
    const person* person_of(const tl::value& input_user);

    tl::value user(const person& other) const;
    tl::value peer(const chat& where) const;
    tl::value chat_object(const chat& where) const;
    // A message's photo or document.
    tl::value media(const stored_file& file) const;
    tl::value message(const chat& where, const post& what) const;
    // What a person hears of a new message.
    tl::value news(const chat& where, const post& what) const;
    tl::value dialog(const chat& where) const;

    // Lists for an answer: what it mentions, each once.
    tl::list people_in(const std::vector<const chat*>& chats) const;
    tl::list chats_in(const std::vector<const chat*>& chats) const;

private:
    world& all_;
    const person& who_;
};
