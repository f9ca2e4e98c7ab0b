using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>Lets an input box edit a number.</summary>
public sealed class InputBox<T> : IUiBinding<T>, IOwnedBinding where T : struct, IFormattable
{
    private readonly InputBox box;
    private readonly Func<string?, T?> read;

    internal InputBox(InputBox box, Func<string?, T?> read, string complaint)
    {
        this.box = box;
        this.read = read;
        var check = box.AddValidator<FuncValidator>();
        check.Func = text => read(text) != null;
        check.Message = complaint;
        box.ForNumbers(check.Func).OnValueChanged += _ => OnValueChanged?.Invoke(Value);
    }

    public event Action<T>? OnValueChanged;

    public EngineObject Owner => box;

    /// <summary>Setting the number that the text already means leaves the text alone, so that a typed "1." isn't replaced by "1".</summary>
    public T Value
    {
        get => read(box.Value) ?? default;
        set
        {
            var beingTyped = box.IsValid || box.Field.HasKeyboard;
            if (!beingTyped || !value.Equals(read(box.Value))) box.Value = value.ToString(null, CultureInfo.InvariantCulture);
        }
    }
}
