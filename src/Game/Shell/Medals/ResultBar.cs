using Rollendra.Engine.Ui;

namespace Rollendra.Game.Shell;

/// <summary>A row of results, filled by whoever shows it.</summary>
public sealed class ResultBar : Component
{
    public Label Title = null!;
    public Label Value = null!;
}
