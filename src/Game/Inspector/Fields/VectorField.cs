using System.Globalization;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A number box for each component of a vector. Setting the value in code raises no event.</summary>
public abstract class VectorField<T> : Component, IUiBinding<T>
{
    private const float MinBoxWidth = 75;

    private readonly List<InputBox> boxes = [];

    public event Action<T>? OnValueChanged;

    /// <summary>In the order x, y, z, w.</summary>
    public IReadOnlyList<InputBox> Boxes => boxes;

    /// <summary>Setting an equal value leaves the texts as they are, so that a typed "1.50" isn't replaced by "1.5".</summary>
    public abstract T Value { get; set; }

    protected float Number(int index) => TypedNumber.Read(boxes[index].Value) ?? 0;

    protected void Show(params ReadOnlySpan<float> components)
    {
        for (var i = 0; i < boxes.Count; i++)
        {
            var isBeingTyped = boxes[i].Field.HasKeyboard && Number(i) == components[i];
            if (isBeingTyped) continue;

            // Shows -0 as 0.
            var number = components[i] == 0 ? 0 : components[i];
            boxes[i].Value = number.ToString(CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Creates the number box for the next component of the vector, with its letter (x, y, z or w) in front.</summary>
    protected RowLayout Entry(string letter, float letterWidth = 25)
    {
        var box = View<InputBox>().Stretching().ForNumbers(static text => TypedNumber.Read(text) is not null);
        box.GetComponent<LayoutElement>()!.MinWidth = MinBoxWidth;
        box.Value = "0";
        box.OnValueChanged += _ => OnValueChanged?.Invoke(Value);
        boxes.Add(box);
        return Row(gap: 0, Caption(letter).Sized(width: letterWidth), box);
    }
}
