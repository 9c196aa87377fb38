#pragma once

#include "platform/text/text.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>

/// A program that runs until this ends.
class Background {
public:
    explicit Background(const std::string& command)
        : m_output(popen((command + " 2>/dev/null & echo $!").c_str(), "r")), m_process(ReadNumber())
    {
    }
    ~Background()
    {
        kill(m_process, SIGTERM);
        pclose(m_output);
    }
    Background(const Background&) = delete;

    /// The next that it prints.
    int ReadNumber() const
    {
        int number = 0;
        return std::fscanf(m_output, "%d", &number) == 1 ? number : 0;
    }

private:
    FILE* m_output;
    int m_process;
};

/// A screen in memory, for this process and those that it starts.
class Screen : Background {
public:
    Screen() : Background("Xvfb -displayfd 1 -nolisten tcp -screen 0 1280x720x24")
    {
        setenv("DISPLAY", Format(":%d", ReadNumber()).c_str(), true);
    }
};
