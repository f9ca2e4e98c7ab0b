/*
 * Builds two medal objects and registers a builder for each under a template name. The plain medal
 * has a fixed size and gets its special counterpart only by name, along with an empty child that
 * covers its area. The special medal has no size of its own and fills its parent.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Templates;

/// <summary>Medals that can be won, for results and cards.</summary>
public static class MedalTemplates
{
    public const string Medal = "Interface/Medal";
    public const float Radius = 60;
    private const string SpecialMedal = "Interface/Special Medal";

    public static void Register()
    {
        TemplateRegistry.Register(Medal, MakeMedal);
        TemplateRegistry.Register(SpecialMedal, MakeSpecialMedal);
    }

    private static SceneObject MakeMedal()
    {
        // The image is 120 units times the margin, centred on a place that stays 120 by 120, so
        // the margin doesn't affect layout.
        const float size = Radius * 2 * MedalSprites.Margin;
        var place = SceneObject.WithRect("Medal").Transform.Sized(Radius * 2, Radius * 2);
        var medal = place.SceneObject.AddComponent<MedalAnimation>();
        (medal.specialMedalPrefab, medal.container) = (SpecialMedal, place.AddRect("Special").Fill());
        // Unlike the special medal's images, this one gets no sprite here.
        medal.medalImage = place.AddImage().At(Corner.Center, 0, 0, size, size);
        medal.audioSource = RaceDisplayTemplates.AddSound(place, "medal");
        return place.SceneObject;
    }

    private static SceneObject MakeSpecialMedal()
    {
        // Must match the size in MakeMedal, or the two medals would differ in scale.
        const float size = Radius * 2 * MedalSprites.Margin;
        var place = SceneObject.WithRect("Special Medal").Transform.Fill();
        var special = place.SceneObject.AddComponent<SpecialMedalAnimation>();
        special.glow = place.AddImage("Glow").At(Corner.Center, 0, 0, size, size);
        special.medal = place.AddImage().At(Corner.Center, 0, 0, size, size);
        (special.glow.Sprite, special.medal.Sprite) = (MedalSprites.Glow, MedalSprites.Of(MedalType.Special));
        // Disables just the animation component; the object and its images stay as they are.
        special.Enabled = false;
        return place.SceneObject;
    }
}
