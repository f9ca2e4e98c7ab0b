using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>The head of a section: the fragment's name, and the choice between its basic rows and all of them.</summary>
public sealed class ComponentLabel : OptionsLabel
{
    private const string basic = "Basic";
    private const string advanced = "Advanced";

    private readonly PropertyBinding<string> advancedProperty;
    private Combobox advancedCombobox = null!;

    public ComponentLabel() => advancedProperty = new(setter: choice => OnAdvanced?.Invoke(choice == advanced), value: basic);

    /// <summary>Also raised when code sets <see cref="Advanced"/>.</summary>
    public event Action<bool>? OnAdvanced;

    public string ComponentName
    {
        get => Label.Text;
        set => Label.Text = value;
    }

    public bool Advanced
    {
        set => advancedProperty.Value = value ? advanced : basic;
    }

    /// <summary>Whether the fragment has advanced rows, so that the user can choose to see them.</summary>
    public bool IsAdvanced
    {
        set => advancedCombobox.SceneObject.Active = value;
    }

    protected override void Dress()
    {
        Background.Color = Theme.Control;
        Label.Color = Theme.Text;
        this.Sized(height: Theme.RowHeight).GetComponent<RowLayout>()!.Padding = new Padding(Theme.FieldMargin, 0, 0, 0);

        // Placed between the name and the buttons, and hidden unless the fragment has advanced rows.
        advancedCombobox = this.Add(View<Combobox>(Theme with { FieldHeight = 32, FieldText = Theme.CaptionText }))
            .Sized(width: 164, flexibleWidth: 0).Hidden();
        advancedCombobox.Transform.SiblingIndex = 1;
        advancedCombobox.As<string>().List.Value = [basic, advanced];
        advancedProperty.BindProperty(advancedCombobox.As<string>().Selected);
    }
}
