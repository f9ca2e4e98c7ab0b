using Rollendra.Engine.Ui;

namespace Rollendra.Game.Shell;

/// <summary>A row with the title and value of a result.</summary>
public sealed class ResultBar : Component
{
    public Label Title = null!;
    public Label Value = null!;
}
