using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Says which version of the game this is, readable before any level.</summary>
public sealed class VersionMenuText : Component, IView
{
    void IView.Build() => this.Holds(Text($"v{Application.Version}", Style.Caption with { Edge = 3 }).Fill());
}
