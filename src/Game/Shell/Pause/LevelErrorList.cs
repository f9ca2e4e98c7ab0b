using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The page that lists all errors of a level, both from loading and from running it.</summary>
public sealed class LevelErrorList : GONavLink, IView
{
    public const string PageName = "Errors";

    /// <summary>Custom levels can have any number of errors, so the list needs a limit.</summary>
    private const int MaxRows = 200;

    private ListView listView = null!;

    public override string? AlternativeName => PageName;

    void IView.Build()
    {
        listView = ListView.AddTo(Column(gap: Space.Tiny).Padded(Space.Small), ErrorConsoleItemFormatter.MakeRow);
        this.Fill().Holds(
            Panel(Scroll(listView).Sized(flexibleHeight: 1)).Padded(Space.Small)
                .Fill(Space.Page, Space.Page, Space.Page, GameNavigation.Top));
    }

    protected override void OnEnterCallback()
    {
        var problems = GameManager.Instance!.Logs.DistinctBy(log => (log.Message, log.Exception)).ToList();
        var rows = problems.Take(MaxRows).ToList();
        if (problems.Count > MaxRows) rows.Add(new Log { Message = $"And {problems.Count - MaxRows:N0} more." });
        listView.List.Value = rows;
        listView.Rows.FirstOrDefault()?.SelectAndReveal();
    }
}
