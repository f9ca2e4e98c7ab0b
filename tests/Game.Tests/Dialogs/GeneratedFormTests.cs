/*
 * Opens forms that are generated from the marked properties of small classes, and operates their
 * controls by label. A control writes straight to the object, so the answer of the form tells only
 * how it was closed and doesn't decide whether values are kept. The private classes below are the
 * input: they cover inheritance, options and an unsupported control.
 */
using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Dialogs;

public sealed class GeneratedFormTests : ScreenTest
{
    [Fact]
    public void Each_control_writes_its_property_at_once_and_cancelling_the_form_undoes_nothing()
    {
        var car = new Car();
        var answer = Dialogs.BuilderAutoBind(car, title: "car");
        User.Fill(User.FindBeside<InputBox>("MAX SPEED"), "2.5");
        // The label comes from the property name without its "m_": "m_driverName" becomes "DRIVER
        // NAME".
        User.Fill(User.FindBeside<InputBox>("DRIVER NAME"), "Mira");
        User.Fill(User.FindBeside<InputBox>("HOME"), "https://a.example/b");
        User.Click(User.FindBeside<SwitchToggle>("REVERSE"));
        User.Click("3");
        User.Click("FRIDAY");
        Assert.Equal((2.5f, "Mira", "https://a.example/b"), (car.MaxSpeed, car.m_driverName, car.Home!.AbsoluteUri));
        Assert.Equal((true, 3, DayOfWeek.Friday), (car.Reverse, car.Wheels, car.Day));

        // The form shows all marked properties but the skipped ones.
        Assert.True(User.Sees("SIZE"));
        Assert.False(User.Sees("SKIPPED") || User.Sees("UNMARKED"));

        User.ClickBackground();
        // A click on the background answers false, yet the 3 wheels chosen above stay.
        Assert.False(AwaitAnswer(answer));
        Assert.Equal(3, car.Wheels);
    }

    [Fact]
    public void A_property_with_an_unsupported_control_ends_the_form()
    {
        LoggedErrors.Expect("ArgumentOutOfRange");
        // The objects are handled in order. The second one fails, so the controls of the vehicle
        // are there already and those of the car are never added. What was built can still be
        // confirmed.
        var answer = Dialogs.BuilderAutoBind([new Vehicle(), new OptionsWithoutSwitchBox(), new Car()], scroll: true);
        User.Find("REVERSE"); // from the vehicle
        Assert.False(User.Sees("MAX SPEED")); // from the car
        User.Click(GoogleIcons.check);
        Assert.True(AwaitAnswer(answer));
    }

    private class Vehicle
    {
        /// <summary>
        /// The form has to write this although the setter is private and Car only inherits the
        /// property.
        /// </summary>
        [ConfigType] public bool Reverse { get; private set; }
    }

    private sealed class Car : Vehicle
    {
        [ConfigType] public float MaxSpeed { get; set; }
        [ConfigType] public string? m_driverName { get; set; }
        [ConfigType] public Uri? Home { get; set; }
        [ConfigType] public Vector3 Size { get; set; }
        [ConfigType(Skip = true)] public int Skipped { get; set; }
        public int Unmarked { get; set; }

        [ConfigType(IntOptions = [3, 4], OptionsControl = OptionsControlType.Switchbox)]
        public int Wheels { get; set; } = 4;

        /// <summary>
        /// Options can be given as enum values or as numbers: 5 is DayOfWeek.Friday, which the test
        /// clicks by name.
        /// </summary>
        [ConfigType(EnumOptions = [DayOfWeek.Monday, 5], OptionsControl = OptionsControlType.Switchbox)]
        public DayOfWeek Day { get; set; }
    }

    private sealed class OptionsWithoutSwitchBox
    {
        /// <summary>
        /// Names no control for its options, unlike the properties of Car, and that raises the
        /// expected error.
        /// </summary>
        [ConfigType(IntOptions = [1, 2])] public int Number { get; set; }
    }
}
