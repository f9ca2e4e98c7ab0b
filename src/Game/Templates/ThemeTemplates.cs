using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>The moods that skins call up in a level.</summary>
public static class ThemeTemplates
{
    public const string StormNight = "Themes/Storm Night";
    private const string Lamp = "Themes/Lamp";

    public static void Register()
    {
        TemplateRegistry.Register(StormNight, MakeStormNight);
        TemplateRegistry.Register(Lamp, MakeLamp);
    }

    private static SceneObject MakeStormNight()
    {
        var made = new SceneObject("Storm Night");
        var night = made.AddComponent<StormNight>();
        night.lightPrefab = Lamp;
        (night.spookySound, night.thunder) = (Sounds.Find("storm-night"), Sounds.Find("thunder"));
        night.lightningColor = Color.Rgb(0xB9C8FF);
        return made;
    }

    /// <summary>Hangs over a ball and lights the floor round it.</summary>
    private static SceneObject MakeLamp()
    {
        var made = new SceneObject("Lamp");
        made.Transform.LocalEulerAngles = new Vector3(90, 0, 0);
        var light = made.AddComponent<Light>();
        (light.Type, light.SpotAngle, light.Range, light.Intensity) = (Engine.Graphics.LightType.Spot, 90, 18, 1.6f);
        (light.Color, light.Shadows) = (Color.Rgb(0xFFE2B0), LightShadows.Soft);
        return made;
    }
}
