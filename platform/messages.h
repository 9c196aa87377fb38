#pragma once

#include <functional>
#include <string>

/// Tells the user something. Returns at once and may be called with locks held, from any thread but the audio thread:
/// the box opens when the event loop next turns. Without a display the text goes to the standard error stream.
void ShowMessage(const std::string& text, const std::string& caption = "Velomander");

/// While one lives, messages go to it instead.
class MessageRedirect {
public:
    explicit MessageRedirect(std::function<void(const std::string& text)> receive);
    ~MessageRedirect();
    MessageRedirect(const MessageRedirect&) = delete;

private:
    std::function<void(const std::string&)> m_previous;
};

/// What the user would have been told meanwhile, in one text.
std::string CollectMessages(const std::function<void()>& work);
