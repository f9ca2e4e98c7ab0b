using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Shows the game's version. The text has an outline, so that it is legible in front of any level.</summary>
public sealed class VersionMenuText : Component, IView
{
    void IView.Build() => this.Holds(Text($"v{Application.Version}", Style.Caption with { Edge = 3 }).Fill());
}
