/*
 * Renders the effects and then the songs, all of them or just those named as arguments, and prints
 * a row for each file. Both ways end in Save, where OggFile.Write throws if the file read back
 * differs too much, which stops the run before that row is printed.
 */
using Rollendra.Tools.Sounds;
using Rollendra.Tools.Sounds.Effects;
using Rollendra.Tools.Sounds.Music;

// Makes the game's sounds and music: dotnet run --project tools/Sounds [NAME...]
if (!Directory.Exists("assets"))
{
    Console.Error.WriteLine("Run this from the repository's root folder.");
    return 1;
}

Console.WriteLine($"{"",-20}{"seconds",8}{"peak",8}{"loudness",9}{"KB",6}");

bool Wanted(string name) => args.Length == 0 || args.Contains(name);

(string Folder, Recipe[] Recipes)[] effects =
    [("balls", BallSounds.All), ("objects", ObjectSounds.All), ("interface", InterfaceSounds.All)];
foreach (var (folder, recipes) in effects)
{
    foreach (var recipe in recipes.Where(recipe => Wanted(recipe.Name)))
    {
        for (var variant = 0; variant < recipe.Variants; variant++)
        {
            // The seed comes from name and variant alone, so each run makes the same sound, and a
            // new name changes it. For "ab", variant 0 gives 97 * 31 + 98 = 3105 and variant 1
            // gives 4066.
            var seed = recipe.Name.Aggregate(variant, (sum, letter) => sum * 31 + letter);
            var sound = Mastering.Effect(recipe.Make(new Dice(seed), variant), recipe);
            var name = recipe.Variants > 1 ? $"{recipe.Name}-{variant + 1}" : recipe.Name;
            Save("sounds/" + folder, name, recipe.Loop, Loudness.Of(sound), sound);
        }
    }
}

foreach (var song in Songs.All.Where(song => Wanted(song.Name)))
{
    var (left, right) = Mastering.Music(song);
    Save(song.Folder, song.Name, true, Loudness.OfMusic(left, right), left, right);
}

return 0;

void Save(string folder, string name, bool loop, double loudness, params float[][] channels)
{
    Directory.CreateDirectory(Path.Combine("assets", folder));
    var path = Path.Combine("assets", folder, name + ".ogg");
    OggFile.Write(path, loop, channels);
    // Counts one channel only, so stereo isn't taken for twice the time.
    var seconds = channels[0].Length / (double)Wave.Frequency;
    var kilobytes = new FileInfo(path).Length / 1024;
    Console.WriteLine(FormattableString.Invariant(
        $"{name,-20}{seconds,8:0.00}{Loudness.Peak(channels),8:0.0}{loudness,9:0.0}{kilobytes,6}"));
}
