using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The game's version, with an outline, so that it can be read in front of any level.</summary>
public sealed class VersionMenuText : Component, IView
{
    void IView.Build() => this.Holds(Text($"v{Application.Version}", Style.Caption with { Edge = 3 }).Fill());
}
