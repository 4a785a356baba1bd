#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/date_time.h"
#include "engine/time/routine.h"

/// What is asked of a server.
struct WebRequest {
    struct Part {
        std::string name, content;
        /// With a name, the part is sent as a file.
        std::string fileName = {};
    };
    std::string url;
    std::map<std::string, std::string> headers;
    /// Makes it a POST of this form, which may be empty; otherwise it is a GET.
    std::optional<std::vector<Part>> form;
    /// Seconds until it is given up; 0 waits for as long as it takes.
    double limit = 0;
};

/// What came of it.
struct WebAnswer {
    /// As HTTP has it, 200 for example; 0 when there was no answer.
    int status = 0;
    std::string body;
    /// By their names in small letters.
    std::map<std::string, std::string> headers;
    /// Why there is no answer, or that it is a refusal; empty when all is well.
    std::string error;
    /// When the server answered, by its own clock.
    std::optional<DateTime::Time> date() const;
};

/// A text as a part of an address: every sign but letters, figures, "-", ".", "_" and "~" is written in numbers.
std::string urlEscaped(const std::string& text);

/// Only this machine may be asked in the clear; everywhere else it has to be HTTPS, in capitals or small letters. The
/// address is the server's own, in figures.
bool mayAsk(const std::string& scheme, const std::string& address);

/// Asks while the game goes on, where `mayAsk` allows it. The answer comes between two frames, and only as long as the
/// owner may work; whoever stops the routine takes the question back.
Routine askWeb(Owner& owner, WebRequest request, std::function<void(const WebAnswer&)> onAnswer);
