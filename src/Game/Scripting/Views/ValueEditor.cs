using System.Globalization;
using System.Reflection;
using Rollendra.Engine.Ui;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>Contains the control for the value of a constant. It's empty for types without a control, such as level objects.</summary>
public sealed class ValueEditor : Component, IView
{
    private const float DefaultWidth = 216;
    private const float EnumWidth = 256;

    private static readonly Dictionary<Type, (float Width, Func<IConstant, Component> Make)> controls = new()
    {
        [typeof(string)] = (288, constant => View<InputBox>().With(box => Bind(constant, valueIfNull: "").BindProperty(box))),
        [typeof(Vector2)] = (240, Bound<Vector2Field, Vector2>),
        [typeof(Vector3)] = (328, Bound<Vector3Field, Vector3>),
        [typeof(Vector4)] = (440, Bound<Vector4Field, Vector4>),
        [typeof(float)] = (DefaultWidth, constant => NumberBox(constant, TypedNumber.Read)),
        [typeof(int)] = (DefaultWidth, constant => NumberBox(constant, TypedNumber.ReadWhole)),
        [typeof(bool)] = (DefaultWidth, Bound<BoolField, bool>),
        [typeof(Color)] = (DefaultWidth, Bound<ColorBox, Color>),
    };

    public float WantedWidth { get; private set; }

    /// <summary>Shows the control for the type of the constant, if there is one.</summary>
    public void CreateField(IConstant constant)
    {
        if (constant.ValueType.IsEnum) Show(EnumBox(constant), EnumWidth);
        else if (controls.TryGetValue(constant.ValueType, out var control)) Show(control.Make(constant), control.Width);
    }

    void IView.Build() => this.AsRow(gap: 0);

    /// <param name="valueIfNull">The control shows this if the constant has no value.</param>
    private static PropertyBinding<T> Bind<T>(IConstant constant, T valueIfNull = default!) =>
        new(() => constant.Value is T value ? value : valueIfNull, value => constant.Value = value);

    private static TControl Bound<TControl, T>(IConstant constant) where TControl : Component, IView, IUiBinding<T>, new() =>
        View<TControl>().With(control => Bind<T>(constant).BindProperty(control));

    private static InputBox NumberBox<T>(IConstant constant, Func<string, T?> read) where T : struct
    {
        var box = View<InputBox>().Accepting(text => read(text) is not null, "Not a number").ForNumbers(text => read(text) is not null);
        box.Value = Convert.ToString(constant.Value, CultureInfo.InvariantCulture)!;
        box.OnValueChanged += text => constant.Value = read(text);
        return box;
    }

    /// <summary>Calls <see cref="BindEnum"/> by reflection, because the type of the enum is only known at run time.</summary>
    private static Combobox EnumBox(IConstant constant) => (Combobox)typeof(ValueEditor)
        .GetMethod(nameof(BindEnum), BindingFlags.Static | BindingFlags.NonPublic)!
        .MakeGenericMethod(constant.ValueType)
        .Invoke(null, [constant])!;

    private static Combobox BindEnum<T>(IConstant constant) where T : struct, Enum =>
        View<Combobox>().With(box => box.EnumBind(Bind<T>(constant)));

    private void Show(Component control, float width)
    {
        WantedWidth = width;
        this.Add(control).Stretching();

        // The Return key removes the focus from the field. Pressing it again opens the list of nodes.
        foreach (var field in control.SceneObject.GetComponentsInChildren<TextField>(includeInactive: true))
            field.Submitted += _ => EventSystem.Select(null);
    }
}
