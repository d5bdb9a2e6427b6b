#pragma once
#include "engine/play/Session.h"

// A playtest is a text file, one step a line. It plays the real game, without a window, at 1/60 s a frame and as fast
// as the machine allows; a seed always gives the same run.
//
//     # options: --seed 5 --clock 2026-01-05T10:00:00Z      read from the first lines
//     until popup AnalyticsConsent within 10                 also: until scene NAME, until text "…", until VALUE > 3,
//                                                            until gone NAME-OR-TEXT
//     tap main                                               the top window's gold button; "close" is its close button
//     tap "Settings"                                         by visible text, or by an element's name
//     type "Wren"
//     steer 90 2.5                                           hold the stick towards 90 degrees for 2.5 s
//     drag 540,1400 540,600 0.3
//     finger 1 down 540,1400                                 stays there while others tap; or on an element: pause
//     finger 1 move 700,1400 0.3
//     finger 1 up
//     wait 2
//     monkey 20                                              taps and drags at random for so many seconds
//     expect ship.health > 0                                 == != < <= > >= contains
//     print ship.health                                      for whoever writes the test
//     key Enter                                              also Backspace, Delete, Left, Right, Home, End, Escape
//     shot level.png
//     measure                                                --profile tells the times from here on
//     expect program.draws < 10                              of the last picture; also program.memory in MB, and
//                                                            program.seconds since the start
//     clock +86400
//     restart                                                close and start again on the same data
//     kill                                                   the same without any farewell: as if the battery died
//     log clean                                              no warning or error since the last such line
//
// Any other first word is a command of the game (see Probes).

struct PlaytestStart {
    std::string file;
    int fromLine = 0;                    // after a restart the next program goes on here
    std::vector<std::string> arguments;  // to start it again
    std::string shots = ".";             // where pictures go
};

/// Returns 0 when every step holds; else prints the line, what it expected and what it saw, and leaves a picture.
int RunPlaytest(Session& session, const PlaytestStart& start);
