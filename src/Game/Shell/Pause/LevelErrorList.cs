using Rollendra.Engine.Ui;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The page that lists what went wrong in the level, while it was built and since.</summary>
public sealed class LevelErrorList : GONavLink, IView
{
    public const string PageName = "Errors";

    /// <summary>A stranger's level may be nothing but faults.</summary>
    private const int MostRows = 200;
    private const int MostLetters = 600;

    private ListView listView = null!;

    public override string? AlternativeName => PageName;

    void IView.Build() => this.Fill().Holds(
        Panel(Scroll(listView = ListView.On(Column(gap: Space.Tiny).Padded(Space.Small), MakeRow)).Sized(flexibleHeight: 1))
            .Padded(Space.Small).Fill(Space.Page, Space.Page, Space.Page, GameNavigation.Top));

    protected override void OnEnterCallback()
    {
        var problems = GameManager.Instance!.Logs.CountBy(log => (log.Message, log.Exception)).ToList();
        var rows = problems.Take(MostRows).Select(same => new Problem(same.Key.Message, same.Key.Exception, same.Value)).ToList();
        if (problems.Count > MostRows) rows.Add(new Problem($"And {problems.Count - MostRows:N0} more.", null, 1));
        listView.List.Value = rows;
        listView.Rows.FirstOrDefault()?.SelectAndReveal();
    }

    private static ListViewItem MakeRow()
    {
        var row = ListViewItem.Create(
            Icon(GoogleIcons.error, 48, Style.DangerText).Sized(width: 56),
            Column(gap: 4,
                Line(problem => problem.Message, Style.Row, Style.Text),
                Line(problem => problem.Cause, Style.Body, Style.Text2)).Stretching(),
            Line(problem => problem.Times > 1 ? $"{problem.Times} x" : null, Style.Caption, Style.Text2).Sized(width: 96, flexibleWidth: 0));
        row.GetComponent<RowLayout>()!.Padded(new Padding(Space.Medium, Space.Small));
        row.GetComponent<LayoutElement>()!.PreferredHeight = -1;
        row.GetComponent<TintStateFormatter>()!.IgnoresChoice = true;
        return row;
    }

    private static Label Line(Func<Problem, string?> text, TextStyle style, Color color) =>
        Text("", style, color).Plain().Wrapping().With(label => label.SceneObject.AddComponent<ProblemText>().Of = text);

    private sealed record Problem(string? Message, string? Cause, int Times);

    private sealed class ProblemText : ValueFormatter
    {
        public Func<Problem, string?> Of = null!;

        public override void OnValueChanged(object? value)
        {
            var text = Of((Problem)value!);
            GetComponent<Label>()!.ShowText(text?.Length > MostLetters ? text[..MostLetters] + "..." : text);
        }
    }
}
