using System.Globalization;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Lets the user search a list and pick an item. A click on an item or beside the panel closes it.</summary>
public sealed class SelectDialog : Overlay, IView, IUiBinding<IEnumerable<(object Item, string Text)>>
{
    private const int MaxRows = 100;

    private readonly UiTheme theme = UiTheme.Current;
    private ColumnLayout container = null!;

    public event Action<(object Item, string Text)>? OnSelected;

    /// <summary>The user has closed the dialog without picking anything.</summary>
    public event Action? OnClosed;

    public event Action<IEnumerable<(object Item, string Text)>> OnValueChanged
    {
        add { }
        remove { }
    }

    public SearchBox SearchBox { get; private set; } = null!;

    /// <summary>The items to choose from. <see cref="OnSelected"/> passes the chosen one.</summary>
    public IEnumerable<(object Item, string Text)> Value
    {
        get;
        set
        {
            field = value;
            Filter(SearchBox.Value);
        }
    } = [];

    void IView.Build()
    {
        Cover(UiLayer.Dialog, Style.Ink0.WithAlpha(0.72f),
            Panel(
                    SearchBox = View<SearchBox>(),
                    Scroll(container = Column(gap: 4)).Sized(flexibleHeight: 1))
                .At(Corner.Center, 0, 0, 600, 700));
        SearchBox.OnValueChanged += Filter;
        OnBackgroundClicked += Closing(() => OnClosed?.Invoke());
    }

    protected override void Start() => SearchBox.Input.Field.Select();

    /// <summary>Lists the items whose text contains what was typed.</summary>
    private void Filter(string? search)
    {
        // The rows that are created in this method get the dialog's theme.
        using var usage = theme.MakeCurrent();
        var compare = CultureInfo.InvariantCulture.CompareInfo;
        container.Transform.DestroyChildren();
        var found = Value.Where(entry => compare.IndexOf(entry.Text, search ?? "", CompareOptions.IgnoreCase) >= 0);
        foreach (var entry in found.Take(MaxRows))
        {
            var row = container.Add(RowButton(entry.Text));
            row.WhenClicked(Closing(() => OnSelected?.Invoke(entry)));
            row.TextLabel?.WithoutMarkup();
        }
    }
}
