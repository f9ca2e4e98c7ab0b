using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Shows the names of the open pages, such as "PLAY / COLORS / RACE".</summary>
public sealed class Breadcrumbs : Component, IView, IUiBinding<IEnumerable<string>>
{
    private const float SeparatorWidth = 35;

    public TextStyle boldText = Style.Breadcrumb;
    public TextStyle lightText = Style.Breadcrumb with { Font = static () => Style.TextFont };

    /// <summary>Maximum number of names. If more pages are open, the first names are left out.</summary>
    public int limit = 10;

    private UiTheme theme = UiTheme.Play;

    /// <summary>Never raised: the bar only shows the names.</summary>
    public event Action<IEnumerable<string>> OnValueChanged
    {
        add { }
        remove { }
    }

    public IEnumerable<string> Value
    {
        get;
        set
        {
            field = value;
            Transform.DestroyChildren();
            var names = value.Where(name => !string.IsNullOrEmpty(name)).TakeLast(limit).ToList();
            for (var i = 0; i < names.Count; i++)
            {
                var (style, color) = i == 0 ? (boldText, theme.Text) : (lightText, theme.MutedText);
                this.Add(Text(names[i].ToUpperInvariant(), style, color).WithoutMarkup().Shrinking());
                if (i < names.Count - 1) this.Add(Text("/", style, color, TextAlign.Center).Sized(SeparatorWidth));
            }
        }
    } = [];

    void IView.Build()
    {
        theme = UiTheme.Current;
        this.AsRow(gap: 0).ShortenLongest = true;
    }
}
