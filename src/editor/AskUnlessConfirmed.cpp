/*
 * Runs an action at once if confirmations are turned off, or else after the user has said yes. The
 * answer comes through a callback that refers to `plugin` and `owner`, so both must still exist
 * then.
 */
#include "editor/AskUnlessConfirmed.h"

#include "controls/dialogs/Dialogs.h"
#include "plugin/EkAudioPlugin.h"

void AskUnlessConfirmed(EkAudioPlugin& plugin, const EkString& question, EkControl& owner,
                        EkEventTarget& target, std::function<void()> action) {
    if (!plugin.GetConfirmationEnabled()) return action();
    ShowQuestionMessageNeverAgain(question, owner, false, {}, target,
                                  [&plugin, &owner, action = std::move(action)](bool yes, bool neverAgain) {
                                      if (!yes) return;
                                      // The tick counts only together with a yes.
                                      if (neverAgain)
                                          ReportFailures(owner,
                                                         [&] { plugin.SetConfirmationEnabled(false); });
                                      action();
                                  });
}
