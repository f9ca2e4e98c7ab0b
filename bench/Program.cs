/*
 * Runs the benchmark's command line: the first word picks the job, and the exit code reports how
 * it went. Three special forms return early: times and drive, hostile and its worker, and colours.
 * Otherwise the words must be names of figure groups, whose figures are then measured and printed
 * beside their limits.
 */
using System.Globalization;
using Rollendra.Bench;

if (args is ["times" or "drive", .. var words])
{
    if (!LevelFigures.UseSources())
    {
        Console.Error.WriteLine("Run this from the repository's root folder.");
        return 1;
    }

    if (args[0] == "times") LevelFigures.Print([.. words.Except(["--write"])], write: words.Contains("--write"));
    else TestDrive.Print(words);
    return 0;
}

if (args is ["hostile" or "hostile-worker", .. var choices])
{
    return args[0] == "hostile" ? HostileRun.Supervise(choices) : HostileRun.Work(choices);
}

if (args is ["colours", var file])
{
    Console.WriteLine(Picture.CountColours(file));
    return 0;
}

// Without arguments nothing is left over here, so the loop below measures all groups.
if (args.Except(AllFigures.Groups.Select(group => group.Name)).Any())
{
    Console.Error.WriteLine($"Known figures: {string.Join(", ", AllFigures.Groups.Select(group => group.Name))}.");
    return 1;
}

foreach (var (_, measure) in AllFigures.Groups.Where(group => args.Length == 0 || args.Contains(group.Name)))
{
    foreach (var (name, value, limit) in measure())
    {
        // A value equal to its limit still passes.
        var verdict = value > limit ? "  OVER" : "";
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name}: {value:0.###} (limit {limit:0.###}){verdict}"));
    }
}

return 0;
