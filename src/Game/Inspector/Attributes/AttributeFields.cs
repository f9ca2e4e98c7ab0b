using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Which field edits which kind of attribute.</summary>
internal static class AttributeFields
{
    private static readonly int[] playerNumbers = [1, 2, 3, 4];

    /// <summary>The first entry that fits is used. It checks the current value or, if this may be null, the declared type.</summary>
    private static readonly (Func<AttributeRow, bool> Fits, Action<AttributeRow> Add)[] table =
    [
        (row => row.Value is float && row.Has(AttributeModifier.Slider), BindSlider),
        (row => row.Value is float, row => row.Bind(row.Show(View<InputBox>()).AsFloat())),
        (row => row.Value is int, row => row.Bind(row.Show(View<InputBox>()).AsInt())),
        (row => row.Value is bool, BindSwitch),
        (row => row.Value is Vector2, row => row.Bind(row.Show(View<Vector2Field>()))),
        (row => row.Value is Vector3, row => row.Bind(row.Show(View<Vector3Field>()))),
        (row => row.Value is Vector4, row => row.Bind(row.Show(View<Vector4Field>()))),
        (row => row.Value is FloatRange, BindRange),
        (row => row.Value is DualRange, row => row.Bind(row.Show(View<DualRangeField>()))),
        (row => row.Value is BezierCurve, BindCurve),
        (row => row.Value is Color, BindColor),
        (row => row.Value is Color[], row => row.Bind(row.Show(View<ColorArrayField>()), () => [.. (Color[])row.Value!])),
        (row => row.Value is MaterialMap[], BindMaterials),
        (row => row.ValueType == typeof(Material), row => row.Bind(row.Show(View<MaterialsField>()))),
        (row => row.ValueType == typeof(string) && IsFile(row), BindFile),
        (row => row.ValueType == typeof(string), row => row.Bind(row.Show(View<InputBox>()), () => (string?)row.Value ?? "")),
        (row => row.ValueType == typeof(SceneObject), row => row.Bind(row.Show(View<GameObjectField>()))),
        (row => row.Value is SceneObject[], BindBlocks),
        (row => row.ValueType.IsAssignableTo(typeof(Component)), BindComponent),
        (row => row.ValueType.IsAssignableTo(typeof(ITrigger)), BindTrigger),
        (row => row.Value is IEnumerable<int>, BindPlayers),
        (row => row.ValueType == typeof(List<bool[,]>), BindGrids),
        (row => row.Value is Enum, BindEnum),
        (row => row.Value is Options, BindOptions),
        (row => row.ValueType == typeof(AdapterBindings), BindBindings),
        (row => row.Value is Scripting.Script, row => ShowText(row, ((Scripting.Script)row.Value!).Name)),
        (row => row.Value is Vector3[], row => ShowText(row, $"{((Vector3[])row.Value!).Length} points")),
    ];

    /// <summary>Adds a field for the attribute to the row, or none if this kind of attribute can't be edited.</summary>
    public static void AddTo(AttributeRow row)
    {
        foreach (var (fits, add) in table)
        {
            if (!fits(row)) continue;
            add(row);
            return;
        }
    }

    private static bool IsFile(AttributeRow row) => row.Has(AttributeModifier.ResourceAudio) || row.Has(AttributeModifier.ResourcePath);

    /// <summary>For values that the author can't edit here, such as the script of a section or the shape of a decal.</summary>
    private static void ShowText(AttributeRow row, string? text) => row.Show(View<StringReadonlyField>()).Value = text ?? "";

    private static void BindSwitch(AttributeRow row)
    {
        var field = row.Show(View<BoolField>());

        // The row's label already says "enabled".
        if (row.Attribute.Name.InvariantIgnore("Enabled")) field.HideCaption();
        row.Bind(field);
    }

    private static void BindSlider(AttributeRow row)
    {
        var slider = row.Show(View<Slider>());
        slider.Min = row.Number("min") ?? slider.Min;
        slider.Max = row.Number("max") ?? slider.Max;
        slider.FullFormat = row.Attribute.GetParam("format") ?? slider.FullFormat;
        row.Bind(slider);
    }

    private static void BindRange(AttributeRow row)
    {
        var range = row.Show(View<FloatRangeField>());
        range.Min = row.Number("min") ?? range.Min;
        range.Max = row.Number("max") ?? range.Max;
        row.Bind(range);
    }

    private static void BindCurve(AttributeRow row)
    {
        var field = row.Show(View<CurveField>());
        if (row.Has(AttributeModifier.Curve3D)) field.Mode = CurveField.EditorMode.Mode3D;
        if (row.Has(AttributeModifier.Curve2D)) field.Mode = CurveField.EditorMode.Mode2D;
        field.ShowHandles = !row.Has(AttributeModifier.CurveNoHandles);

        // The curve editor in the level writes to the same property as the field.
        var property = row.Bind(field);
        field.Connect(property, row.Target, row.Attribute);
        row.Label.AddOption(CircleCurveFactory.Name, () => field.MakeCircle().Forget());
    }

    /// <summary>Shows a single colour as an array of one.</summary>
    private static void BindColor(AttributeRow row) =>
        row.Bind(row.Show(View<ColorArrayField>()), () => [(Color)row.Value!], colors => row.Value = colors[0]);

    private static void BindFile(AttributeRow row)
    {
        var resources = row.Target.GetComponent<BlockContext>()?.ResourceManager ?? BuilderManager.Instance.ResourceManager;
        var picker = row.Show(row.Has(AttributeModifier.ResourceAudio) ? ResourcePicker.ForSounds() : View<ResourcePicker>());
        picker.ResourceManager = resources;

        // Inputs of scripts aren't marked as ResourcePath, and only offer Ogg files. Other files that are copied into the game's built-in
        // content get the extra extension ".bytes".
        var isForScript = !row.Has(AttributeModifier.ResourcePath);
        if (isForScript) picker.Filter = "ogg";
        else if (!resources.Storage.Custom) picker.ShadowExtension = ".bytes";
        row.Bind(picker);
    }

    private static void BindBlocks(AttributeRow row) =>
        row.Bind(row.Show(View<GameObjectsField>()), set: blocks => row.Value = blocks.ToArray());

    private static void BindComponent(AttributeRow row)
    {
        var field = row.Show(View<GameObjectField>());
        field.filter = block => block.GetComponent(row.ValueType) is not null;
        field.selectFactory = block => block.Components.Where(row.ValueType.IsInstanceOfType);
        field.name = static item => (item, item is Component { IsAlive: true } part ? $"{part.Name} - {part.GetType().Name}" : "");
        row.Bind(field);
    }

    /// <summary>Offers only triggers whose values have the type that the input expects. If it expects none, offers those without.</summary>
    private static void BindTrigger(AttributeRow row)
    {
        var field = row.Show(View<GameObjectField>());
        var expectedTypes = row.ValueType.GenericTypeArguments;
        field.selectFactory = MatchingTriggers;
        field.filter = block => MatchingTriggers(block).Any();
        field.name = static item => (item, TextOf(item));
        row.Bind(field);

        IEnumerable<object> MatchingTriggers(SceneObject block) => block.GetComponents<IBlockFragment>()
            .SelectMany(static fragment => fragment.Triggers)
            .Where(trigger => trigger.GetType().GenericTypeArguments.SequenceEqual(expectedTypes));

        static string TextOf(object item) => item is ITrigger { Component: { IsAlive: true } owner } trigger
            ? $"{owner.SceneObject.Name} - {trigger.Name.SplitPascalCase()}"
            : "";
    }

    private static void BindMaterials(AttributeRow row)
    {
        var property = row.Bind(row.Show(View<LevelMaterialsField>()), changesInPlace: true);

        // When the materials of a placed group change, it only raises OnValueChanged, but rows listen to OnObjectValueChanged.
        var materials = (BlockAttribute<MaterialMap[]>)row.Attribute;
        materials.OnValueChanged += UpdateField;
        row.Destroyed += _ => materials.OnValueChanged -= UpdateField;

        void UpdateField(MaterialMap[] _) => property.TriggerUpdate();
    }

    private static void BindPlayers(AttributeRow row)
    {
        var switches = row.Show(ListView.Choice());
        switches.AllowMultiple = switches.AllowSwitchOff = true;
        switches.As<int>().List.Value = playerNumbers;
        row.Bind(switches.As<int>().Values);
    }

    /// <summary>If the stored value has no pages or a broken one, the author gets an empty page to start with.</summary>
    private static void BindGrids(AttributeRow row) => row.Bind(
        row.Show(View<BoolGridField>()),
        () => row.Value is List<bool[,]> { Count: > 0 } pages && !pages.Contains(null!) ? pages : [new bool[1, 1]]);

    private static void BindEnum(AttributeRow row)
    {
        var box = row.Show(View<Combobox>());
        box.Format = static value => $"{value}".SplitPascalCase().ToUpperInvariant();
        box.List.Value = Enum.GetValues(row.Value!.GetType()).Cast<object>().Distinct();
        row.Bind(box.Selected);
    }

    /// <summary>Shows switches if several options can be chosen. Otherwise, shows a list, with a "clear" button if it's optional.</summary>
    private static void BindOptions(AttributeRow row)
    {
        var offer = (Options)row.Value!;
        if (offer.allowMultiple)
        {
            var switches = row.Show(WrappingSwitches());
            switches.AllowMultiple = true;
            switches.AllowSwitchOff = offer.allowOff;
            switches.As<string>().List.Value = offer.options;
            row.Bind(switches.As<string>().Values, Chosen, Choose);
        }
        else if (offer.allowOff)
        {
            var select = row.Show(View<OptionsSelectField>());
            select.Values = offer.options;
            row.Bind<string?>(select, FirstChosen, ChooseOne);
        }
        else
        {
            var box = row.Show(View<Combobox>()).As<string?>();
            box.List.Value = offer.options;
            row.Bind(box.Selected, FirstChosen, ChooseOne);
        }

        IEnumerable<string> Chosen() => ((Options)row.Value!).selectedOptions;
        string? FirstChosen() => Chosen().FirstOrDefault(static option => !string.IsNullOrEmpty(option));
        void Choose(IEnumerable<string> chosen) => row.Value = new Options(offer.options, chosen, offer.allowOff, offer.allowMultiple);
        void ChooseOne(string? chosen) => Choose(chosen is null ? [] : [chosen]);
    }

    /// <summary>Creates a group of switches that continues in the next line if they don't all fit side by side.</summary>
    private static ListView WrappingSwitches()
    {
        const float inset = 4;
        var theme = UiTheme.Current;
        var track = Box(theme.Field, theme.FieldRadius).Stroked(theme.Line, theme.Stroke)
            .SceneObject.AddComponent<FlowLayout>().Padded(inset);
        track.Spacing = inset;
        return ListView.AddTo(track, () => ListViewItem.Segment().Sized(height: theme.FieldHeight - 2 * inset));
    }

    private static void BindBindings(AttributeRow row) => row.Show(PushButton(GoogleIcons.link, "EDIT")).WhenClicked(async () =>
    {
        var bindings = (AdapterBindings?)row.Value ?? new AdapterBindings();
        row.Value = await BindingEditor.Edit(row.Target, View<ListEditor>, bindings);
    });
}
