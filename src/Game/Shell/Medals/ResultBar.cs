using Rollendra.Engine.Ui;

namespace Rollendra.Game.Shell;

/// <summary>A row of results. The code that shows the row fills it in.</summary>
public sealed class ResultBar : Component
{
    public Label Title = null!;
    public Label Value = null!;
}
