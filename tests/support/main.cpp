#include "platform/application.h"
#include "platform/files/settings.h"
#include "platform/messages.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

/// Every test starts from the default settings, and must expect what the user is told.
class Housekeeping : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { GetAppSettings() = {}; }

    void OnTestEnd(const testing::TestInfo&) override
    {
        for (const std::string& text : TakeMessages())
            ADD_FAILURE() << "The user was told: " << text;
    }
};

} // namespace

int main(int count, char** words)
{
    testing::InitGoogleMock(&count, words);
    testing::UnitTest::GetInstance()->listeners().Append(new Housekeeping);

    const ScratchHome home;
    const Application application(Application::Display::None);
    const MessageRedirect redirect(KeepMessage);
    return RUN_ALL_TESTS();
}
