/*
 * Pins down how PropertyBinding ties a model value to controls. A write to the property goes to
 * its setter, its handlers and the bound controls, and a change reported by a control comes back
 * as a write to the property. The tests bind small controls such as EchoingControl, UiBinding and
 * SetOnlyBinding, and then count or log the calls to check their order, the end of echoes and the
 * end of bindings.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Ui;

public sealed class BindingTests
{
    /// <summary>Also reports changes made by code, as switches and pickers do.</summary>
    private sealed class EchoingControl<T>(T start) : IUiBinding<T>
    {
        private T value = start;

        /// <summary>
        /// The empty handler lets the setter raise the event without a check for null.
        /// </summary>
        public event Action<T> OnValueChanged = static _ => { };

        public int Writes { get; private set; }

        public T Value
        {
            get => value;
            set
            {
                // An endless echo would end in a stack overflow, which takes the whole test
                // process down. The limit turns it into an ordinary failed test at the 100th
                // write.
                Assert.True(++Writes < 100, "The echo never ends.");
                // The value is stored before the event, so a handler that reads Value already gets
                // the new one.
                this.value = value;
                OnValueChanged(value);
            }
        }
    }

    /// <summary>
    /// A comma separates thousands and an exponent is allowed, so "-2e1" is -20. Text that is no
    /// number gives 0 and doesn't keep the 0.5 from before.
    /// </summary>
    [Theory]
    [InlineData("1,000.5", 1000.5f)]
    [InlineData("-2e1", -20)]
    [InlineData("two", 0)]
    public void A_text_control_can_edit_a_number(string typed, float number)
    {
        var box = new EchoingControl<string>("");
        var property = new PropertyBinding<float>(value: 0.5f);
        property.BindProperty(new StringToFloatBinding(box));
        Assert.Equal("0.5", box.Value);
        box.Value = typed;
        Assert.Equal(number, property.Value);
    }

    [Fact]
    public void Each_write_calls_the_setter_and_then_the_handlers_newest_first()
    {
        var log = new List<string>();
        var model = 3;
        // The getter returns ten times the model, which tells the two values apart: the setter
        // gets the 4 that was written, but the handlers get 40, read back through the getter.
        var property = new PropertyBinding<int>(() => model * 10, value => { model = value; log.Add($"set {value}"); });
        property.OnValueChanged += value => log.Add($"first {value}");
        property.OnValueChanged += value => log.Add($"second {value}");

        property.Value = 4;
        // The property itself doesn't compare values, so an equal one runs the setter and the
        // handlers again.
        property.Value = 4;
        property.TriggerUpdate();
        // While the property is disabled, a write reaches neither the setter nor the handlers. The
        // 5 leaves no line in the log.
        property.Enabled = false;
        property.Value = 5;

        // TriggerUpdate() sets nothing.
        Assert.Equal(["set 4", "second 40", "first 40", "set 4", "second 40", "first 40", "second 40", "first 40"], log);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Controls_that_echo_values_cause_only_one_write(bool skipEquals)
    {
        var writes = 0;
        var property = new PropertyBinding<bool>(setter: _ => writes++);
        // The control starts with true and the property with false, so the check after binding
        // shows which side wins.
        var control = new EchoingControl<bool>(true);
        property.BindProperty(control, skipEquals);

        // Binding alone shows the value and never writes the model.
        Assert.Equal((false, 0), (control.Value, writes));
        // The control echoes this write back to the property. The count must stay at 1 in both
        // cases, so the echo has to be stopped even when the check for equality is off.
        property.Value = true;
        Assert.Equal((true, 1), (control.Value, writes));

        // An equal value is only written if "skipEquals" turns off the check for equality.
        control.Value = true;
        Assert.Equal(skipEquals ? 2 : 1, writes);
        control.Value = false;
        Assert.Equal((false, skipEquals ? 3 : 2), (property.Value, writes));

        // After this the control can change without the property hearing of it, so the property
        // keeps false.
        property.RemoveBinding(control);
        control.Value = true;
        Assert.False(property.Value);
    }

    [Fact]
    public void A_control_that_corrects_a_value_corrects_the_model()
    {
        var property = new PropertyBinding<int>();
        var control = new UiBinding<int>(null, null);
        property.BindProperty(control);
        // Reports 10 while the write of 50 is still going on, as a control with an upper limit
        // would. This nested change must survive the outer write. The condition keeps the handler
        // from reporting again for its own 10.
        property.OnValueChanged += value => { if (value > 10) control.ReportChoice(10); };
        property.Value = 50;
        Assert.Equal(10, property.Value);
    }

    [Fact]
    public void A_list_gets_its_rows_before_its_selection()
    {
        var log = new List<string>();
        var options = new PropertyBinding<string>(value: "a");
        var choice = new PropertyBinding<string>(value: "x");
        choice.DependsOn(options, owner: null);
        options.BindProperty(new SetOnlyBinding<string>(value => log.Add($"rows {value}")));
        choice.BindProperty(new SetOnlyBinding<string>(value => log.Add($"selection {value}")));

        // Binding has already shown the start values and logged them. Only the lines of the write
        // below count.
        log.Clear();
        // The selection is shown again although its value hasn't changed, because it depends on
        // the options. It must come second, since a picker can only select a row that it already
        // has.
        options.Value = "b";
        Assert.Equal(["rows b", "selection x"], log);
    }

    [Fact]
    public void Errors_in_setters_reach_the_caller_or_the_log()
    {
        LoggedErrors.Expect("refused");
        using var host = new HeadlessHost();
        var source = new PropertyBinding<int>();
        var events = 0;
        var refusing = new PropertyBinding<int>(setter: _ => throw new InvalidOperationException("refused"));
        refusing.OnValueChanged += _ => events++;
        refusing.DependsOn(source, owner: null);

        // The change is passed on to the dependent property, whose setter throws. That error goes
        // to the log, so this write returns normally. The direct write after it gets the exception
        // itself.
        source.Value = 1;
        Assert.Throws<InvalidOperationException>(() => refusing.Value = 7);

        // The value is stored before the setter is called.
        Assert.Equal((7, 0), (refusing.Value, events));
    }

    [Fact]
    public void Bindings_end_with_their_control()
    {
        using var host = new HeadlessHost();
        var calls = 0;
        var owner = new SceneObject("Page");
        var shown = new SceneObject("Shown");
        var component = owner.AddComponent<BoolToActive>();
        component.target = shown;
        var property = new PropertyBinding<bool>(value: true);
        property.BindProperty(component);
        property.BindProperty(new SetOnlyBinding<bool>(_ => calls++), owner: owner);

        // Ends both bindings in different ways: the first control is a component of the destroyed
        // object, and the second binding names that object as its owner. The one call that is
        // counted comes from binding, and "Shown" never hears of the false.
        EngineObject.DestroyNow(owner);
        property.Value = false;
        Assert.Equal((true, 1), (shown.Active, calls));
    }

    /// <summary>
    /// The numbers deliberately differ from the order of the names, because the list is expected by
    /// number: Apple 0, Quince 1, Pear 2.
    /// </summary>
    private enum Fruit { Pear = 2, Apple = 0, Quince = 1 }

    [Fact]
    public void Bindings_can_be_converted_to_other_types()
    {
        // a float as a whole number
        var slider = new UiBinding<float>(null, null, 2.6f);
        // Converts by rounding, not by cutting off: 2.6 is read as 3, and 4.2 is reported as 4.
        var wholeNumber = slider.ToInt();
        var heard = new List<int>();
        // A named function gives an equal delegate for += and -=. Unsubscribing from the converted
        // binding has to end the calls that come from the slider, too.
        void Hear(int value) => heard.Add(value);
        wholeNumber.OnValueChanged += Hear;
        Assert.Equal(3, wholeNumber.Value);
        slider.ReportChoice(4.2f);
        wholeNumber.OnValueChanged -= Hear;
        slider.ReportChoice(5); // isn't heard any more
        wholeNumber.Value = 7;
        Assert.Equal([4], heard);
        Assert.Equal(7f, slider.Value);

        // null as an empty list
        Assert.Empty(new UiBinding<IEnumerable<object>>(null, null, null!).Cast<string>().Value);

        // an enumeration
        var list = new UiBinding<IEnumerable<Fruit>>(null, null);
        var selected = new UiBinding<Fruit>(null, null);
        var fruit = BindingExtensions.EnumBind(list, selected, new());
        Assert.Equal([Fruit.Apple, Fruit.Quince, Fruit.Pear], list.Value);
        selected.ReportChoice(Fruit.Pear);
        Assert.Equal(Fruit.Pear, fruit.Value);
    }
}
